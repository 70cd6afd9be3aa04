import type { Save } from '@model/kinds'
import { toast } from '@/shell/notice'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

/** What a closed editor couldn't save, by account and place: the editor begins with it when it is opened again. */
const unsent = new Map<string, Save<'address'>>()
let saving: Promise<unknown> = Promise.resolve()

/** Only what was changed: the editor may have begun from a list that an earlier save has outdated. */
export function saveOnClose(userId: number, id: number, changes: Save<'address'>) {
  saving = $api.updateAddress({ userId, ...changes, ...(id && { id }) }).then((reply) => {
    if (isDone(reply)) return
    keepUnsent(userId, id, changes)
    toast(`地址未保存：${reply.msg}`)
  })
}

export const keepUnsent = (userId: number, id: number, changes: Save<'address'>) => void unsent.set(`${userId}-${id}`, changes)

export function takeUnsent(userId: number, id: number) {
  const changes = unsent.get(`${userId}-${id}`)
  unsent.delete(`${userId}-${id}`)
  return changes
}

/** The list waits for it, or it would show the place as it was. */
export const lastSave = () => saving
