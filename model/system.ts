import { code, flag, longText, recordKind, text, whole } from './fields'

/** A picture of the server's catalogue. Records store its id. */
export const icon = recordKind('icon', {
  type: whole('图标类型', 0),
  name: text(50, '图标名称'),
  url: text(300, '图标地址'),
  image1: text(300, '图片'),
})

/** The app's contact details and agreements. There is only one row. */
export const about = recordKind('about', {
  mailbox: text(100),
  qqGroup: text(100),
  website: text(200),
  userProtocol: longText(),
  privacyPolicy: longText(),
})

/** The newest package: its address, the link to share, the release notes and the SHA-256 of the file. */
export const commonInfo = recordKind('commonInfo', {
  info1: text(500),
  info2: text(500),
  info6: longText(),
  sha256: text(64),
})

/** An account's settings. Each account has one row. The three switches are on when they are 0. */
export const userSet = recordKind('userSet', {
  theme: code([0, 1, 2, 3, 4, 5], '主题'),
  notice: flag('通知'),
  warnBell: flag('铃声'),
  warnShake: flag('振动'),
})

/** A simple daily reminder. Each account has one row for each type. */
export const warn = recordKind('warn', {
  type: code([1, 2, 3, 4, 5, 6], '提醒类型'),
  remark: text(10, '提醒时间'),
  isWarn: whole('提醒开关', 0),
  businessId: text(2000, '日历事件'),
})
