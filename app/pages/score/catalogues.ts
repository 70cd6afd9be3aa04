import { PRIZE_CATEGORIES, type Prize, TASK_CATEGORIES, type Task } from '@model/books/score'
import { $api } from '@/utils/api'
import type { Envelope } from '@/utils/requset'

export type Item = Task | Prize
type Items = Promise<Envelope<(Item & { checked?: number })[]>>

/** Tasks and prizes work in the same way. These are the differences. */
export const catalogues = {
  task: {
    noun: '任务',
    unit: '分',
    drawing: 'clipboard',
    categories: TASK_CATEGORIES,
    field: 'pointsId',
    editor: '/pages/score/addScoreList',
    chooser: '/pages/score/activityChooseScoreList',
    list: (): Items => $api.listLeftScoreList(),
    listFor: (eventsId: string): Items => $api.listLeftScoreAppByEvents({ eventsId }),
    remove: ({ id }: Item) => $api.deleteLeftScore({}, id),
  },
  prize: {
    noun: '奖品',
    unit: '积分',
    drawing: 'wrapped-gift',
    categories: PRIZE_CATEGORIES,
    field: 'goodsId',
    editor: '/pages/score/addGoodList',
    chooser: '/pages/score/activityChooseGoodsList',
    list: (): Items => $api.listPointsGoodsList(),
    listFor: (eventsId: string): Items => $api.listPointsGoodsAppByEvents({ eventsId }),
    remove: ({ id }: Item) => $api.deletePointsGoods({}, id),
  },
} as const

export const deleteQuestion = ({ name }: { name: string }) =>
  ({ sign: 'warning', title: '确认删除', text: `确定要删除「${name}」吗？`, confirm: '删除' }) as const
