import type { Row } from '@model/books/game'
import { useSave } from '@/use/useSave'
import { useTypedOver } from '@/use/useTypedOver'

export function useRecordForm<R extends Row & { name: string }>(blank: R, stored: () => R | undefined) {
  const form = useTypedOver(blank, stored)
  const { save, busy } = useSave()

  return {
    form,
    busy,
    set: (field: string, value: unknown) => void Object.assign(form, { [field]: value }),
    submit: (nameless: string, send: Parameters<typeof save>[0]['send']) =>
      save({ checks: [!form.name.trim() && nameless], send, backAfter: 800 }),
  }
}
