import type { Gift } from '@model/books/portionMoney'
import { router, topScreen } from '@/shell/router'
import { recordActions } from '@/use/recordActions'
import { $api } from '@/utils/api'

/** Adds a gift that was given, or one that was received in a book. `list` is the visit of a list that follows to its year. */
export const addGift = (bookId = 0, list?: string) => router.open('/pages/portionMoney/addPortionMoney', { id: 0, bookId, list })
export const editGift = (item: Gift) => router.open('/pages/portionMoney/addPortionMoney', { item, list: topScreen.value?.key })
export const addGiftBook = () => router.open('/pages/portionMoney/addRitesBook', { id: 0 })

export const askToDelete = (text: string) => ({ title: '确认删除', text, confirm: '删除' })

export const giftActions = (
  gift: Gift,
  head: { title: string; text: string; changed: () => unknown },
  question = '删除后数据将无法恢复，确定要删除这条记录吗？',
) => recordActions({ edit: () => editGift(gift), remove: { ask: askToDelete(question), run: () => $api.deleteGift({}, gift.id) } }, head)
