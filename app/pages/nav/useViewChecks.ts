import { onlyDay } from '@model/books/tarbar/matter'
import { type Entry, keyOf } from '@model/books/view/entry'
import { clockOf } from '@model/day'
import { dayName, isMeant } from '@/pages/habit/useCheckIn'
import { changeMatter, completion } from '@/pages/tarbar/useMatters'
import { NOTE, colourOf } from '@/pages/target/look'
import { clock } from '@/shell/clock'
import { ask } from '@/shell/dialogs'
import { toast } from '@/shell/notice'
import { mayRemove, removeFlow } from '@/use/removeFlow'
import { useTurns } from '@/use/useTurns'
import { useOptimistic } from '@/use/useOptimistic'
import { $api } from '@/utils/api'
import { type Envelope, isDone } from '@/utils/requset'
import ViewNoteSheet from './ViewNoteSheet.vue'

/** Checks entries and unchecks them, each in the records of its own book. `refresh` then updates the screen. */
export function useViewChecks(refresh: () => Promise<boolean>) {
  /** A habit or target can't be tapped again until it is updated, because every write adds a step to it. */
  const turns = useTurns<string>()
  const inTurn = (key: string, run: () => Promise<unknown>) => turns.inTurn(key, async () => (await run()) && refresh())

  /** The functions below return whether something was saved. */
  async function written(request: Promise<Envelope<unknown>>) {
    const reply = await request
    if (!isDone(reply)) toast(reply.msg || '操作失败')
    return isDone(reply)
  }
  const writtenWithNote = async (props: InstanceType<typeof ViewNoteSheet>['$props']) => (await ask(ViewNoteSheet, props)) !== undefined
  const takenBack = (id: number, text: string, confirm?: string) =>
    removeFlow(() => $api.deleteHabitLog({}, id), { title: '提示', text, confirm, during: '撤销中...', done: '已撤销', failed: '操作失败' })

  const about = ({ id, time, record }: Entry) => ({ id, time, userId: record.userId, viewItemId: record.id })

  async function handleHabitCheck(entry: Entry<'habit'>) {
    const { name, iconUrl, background, habitLogs, repeatNum, isLog } = entry.record
    const count = habitLogs.length
    if (entry.status) {
      const question =
        repeatNum > 1 ? `已完成 ${count}/${repeatNum} 次，是否撤销最后一次打卡？` : `${dayName(entry.time)}已打卡，是否撤销？`
      return takenBack(habitLogs[0]!.id, question, '撤销')
    }
    if (!(await isMeant(entry.time))) return false
    const send = (remark: string, requestId?: string) =>
      $api.updateHabitLog({ ...about(entry), remark, status: 1, isTick: true, requestId })
    const now = clock.now()
    const isKept = await (isLog
      ? writtenWithNote({
          entry: keyOf(entry),
          title: '打卡记录',
          label: '打卡心得',
          name,
          picture: iconUrl,
          colour: background,
          when: `${now.getMonth() + 1}/${now.getDate()} ${now.getHours()}${clockOf(now).slice(2, 5)} 完成`,
          progress: repeatNum > 1 ? `进度: ${count + 1}/${repeatNum}` : '',
          send,
        })
      : written(send('')))
    if (isKept && repeatNum > 1 && count + 1 === repeatNum) toast(`🎉 ${dayName(entry.time)}达标！`)
    return isKept
  }

  async function handleTargetCheck(entry: Entry<'target'>) {
    const { name, record } = entry
    const status = entry.status ? 0 : 1
    const send = (remark: string, requestId?: string) => $api.updateTargetLog({ ...about(entry), status, remark, isTick: true, requestId })
    const question = `是否撤销${dayName(entry.time)}记录的全部进度？`
    if (!status) return (await mayRemove({ title: '提示', text: question, confirm: '撤销' })) && written(send(''))
    return writtenWithNote({
      entry: keyOf(entry),
      title: '目标记录',
      label: NOTE.label,
      name,
      picture: record.iconUrl,
      colour: colourOf(record),
      send,
    })
  }

  const ticks = useOptimistic(
    (entry: Entry, status: 0 | 1) => {
      if (entry.type === 'schedule') return $api.appChangeSchedule({ scheduleId: entry.record.id, time: entry.time, status })
      // If a matter has only one day, checking that day completes the matter and ends its reminders.
      if (entry.type === 'matter' && onlyDay(entry.record)) return changeMatter(entry.record, completion(status))
      return $api.updateDayView({ ...about(entry), status, type: entry.type })
    },
    refresh,
    keyOf,
  )

  function check(entry: Entry) {
    if (entry.type === 'habit') return inTurn(keyOf(entry), () => handleHabitCheck(entry))
    if (entry.type === 'target') return inTurn(keyOf(entry), () => handleTargetCheck(entry))
    return ticks.set(entry, entry.status ? 0 : 1)
  }

  return {
    /** The entry with what was just ticked. */
    ticked: (entry: Entry): Entry => ({ ...entry, status: ticks.of(entry) ?? entry.status }),
    isBusy: (entry: Entry) => turns.isBusy(keyOf(entry)),
    check,
    deleteSingleHabitLog: (entry: Entry, id: number) => inTurn(keyOf(entry), () => takenBack(id, '确定要撤销这条打卡记录吗？')),
  }
}
