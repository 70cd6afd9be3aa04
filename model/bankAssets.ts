import { money, record, text } from './fields'

/** A money account, from which bills are paid. */
export const bankAssets = record('bankAssets', {
  name: text(50, '账户名称'),
  colour: text(20, '颜色'),
  icon: text(300, '图标'),
  /** The cash balance; bills don't move it. */
  price: money('余额'),
})
