import { useScreen } from '@/use/useScreen'

/** The screens about one person in an activity. */
export const personPages = [
  { key: '/pages/score/personGoodsList', text: '兑换物品', glyph: 'gift-fill', tone: 'orange' },
  { key: '/pages/score/personGetScoreList', text: '得分记录', glyph: 'star-fill', tone: 'amber' },
  { key: '/pages/score/personGoodsExchangeRecords', text: '兑换记录', glyph: 'receipt-fill', tone: 'blue' },
] as const

/** The person whose screens these are. `userId` is the owner of the activity. */
export function usePerson() {
  const { userId = 0, eventsId = 0, personId = 0 } = useScreen().query
  return { userId, eventsId, personId }
}
