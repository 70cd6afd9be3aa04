import { modal } from './dialogs'
import { hasNativePart } from './plugins'
import { storage } from './storage'
import { system } from './system'

const isOnHomeScreen = () => matchMedia('(display-mode: standalone)').matches

/**
 * An iPhone's browser deletes the data of a site after a week without a visit. An app on the home screen keeps its data, but has
 * a storage of its own, so an app that is added later starts with nothing. Therefore the user is told once, before the first
 * entry in a book that is only stored on the phone.
 */
export async function adviseHomeScreen() {
  if (system.platform !== 'ios' || hasNativePart() || isOnHomeScreen() || storage.getSync('knowsHomeScreen')) return
  storage.setSync('knowsHomeScreen', true)
  await modal({
    title: '先添加到主屏幕',
    text: '这里的记录只保存在手机上，而浏览器会删除一周没打开过的网站的数据。请先点浏览器的分享按钮，选“添加到主屏幕”，再从主屏幕打开应用记录，就不会丢。',
    cancel: '',
    confirm: '知道了',
  })
}
