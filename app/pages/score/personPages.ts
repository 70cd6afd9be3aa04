import { useScreen } from '@/use/useScreen'

/** One person's side of an activity. */
export const personPages = [
  { key: '/pages/score/personGoodsList', text: '兑换物品', glyph: 'gift-fill', tone: 'orange' },
  { key: '/pages/score/personGetScoreList', text: '得分记录', glyph: 'star-fill', tone: 'amber' },
  { key: '/pages/score/personGoodsExchangeRecords', text: '兑换记录', glyph: 'receipt-fill', tone: 'blue' },
] as const

/** Whose side it is; `userId` is the activity's owner. */
export function usePerson() {
  const { userId = 0, eventsId = 0, personId = 0 } = useScreen().query
  return { userId, eventsId, personId }
}
