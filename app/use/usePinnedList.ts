import { ref } from 'vue'
import type { ModalTexts, SheetHead } from '@/shell/dialogs'
import type { Envelope } from '@/utils/requset'
import { recordActions } from './recordActions'

type Reply = Promise<Envelope<unknown>>
interface OwnActions {
  edit: () => unknown
  copy: (() => unknown) | { text: string; run: () => unknown } | false
  /** Only needed for a question of its own, or to give the row another position. */
  remove?: { ask?: ModalTexts; stays?: boolean }
}

/**
 * A list whose records can be pinned: the actions for each record, and which record was chosen last.
 *
 *   const { chosenId, showActions } = usePinnedList($api.updateBank, $api.deleteBank, page.reload)
 *   const more = (card: Bank) => showActions(card, { edit: () => edit(card), copy: () => copyText(card.cardNumber) }, { title: card.bankName })
 *
 *   <RecordCard :pinned="card.isTop" @more="more(card)">
 *     <template #end><MoreButton :ticked="card.id === chosenId" @click="more(card)" /></template>
 */
export function usePinnedList(
  update: (change: { id: number; isTop: 0 | 1 }) => Reply,
  remove: (data: object, id: number) => Reply,
  changed: () => unknown,
) {
  const chosenId = ref(0)
  function showActions({ id, isTop }: { id: number; isTop: number }, own: OwnActions, head: SheetHead = {}) {
    chosenId.value = id
    const pin = { on: isTop, run: () => update({ id, isTop: isTop ? 0 : 1 }) }
    return recordActions({ ...own, pin, remove: { ...own.remove, run: () => remove({}, id) } }, { ...head, changed })
  }
  return { chosenId, showActions }
}
