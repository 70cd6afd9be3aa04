import { SYSTEM_CLASSES, TYPE_CLASSES, memberType } from '../../../model/books/card'
import { Refusal } from '../../../model/refusal'
import { iconUrl } from '../../common/iconCatalogue'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

/** Subscriptions store these ids, so new ones must be added at the end. */
export const systemTypes = (
  [
    ['视频会员', -1, 'clapper-board', '#E0706A'],
    ['音乐会员', -1, 'headphone', '#A07FD4'],
    ['游戏会员', -1, 'video-game', '#5B8FD9'],
    ['电子书', -2, 'books', '#5F9E6E'],
    ['在线课程', -2, 'graduation-cap', '#4AA99A'],
    ['云盘', -3, 'file-folder', '#DFA92F'],
    ['办公软件', -3, 'laptop', '#5B8FD9'],
    ['智能助手', -3, 'robot', '#4AA99A'],
    ['购物会员', -4, 'shopping-bags', '#EA8B57'],
    ['外卖会员', -4, 'bubble-tea', '#DFA92F'],
    ['运动健身', -4, 'running-shoe', '#5F9E6E'],
    ['出行会员', -4, 'bicycle', '#E0706A'],
  ] as const
).map(([name, classify, drawing, color], i) => ({ id: i + 1, name, classify, icon: iconUrl(drawing), color }))

export default ownedKind(memberType, {
  shared: true,
  hidden: true,
  firstId: 1001,
  order: sql`"userId" DESC, "id"`,
  check({ name, classify }, call) {
    if (!name) throw new Refusal('请输入类型名称')
    if (SYSTEM_CLASSES.some(({ id }) => id === classify)) return
    if (!classify || call.house.kind('type').read(call, classify).category !== TYPE_CLASSES) throw new Refusal('请选择所属分类')
  },
})
