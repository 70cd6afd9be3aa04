import { type DayEntry, type Member, type WeightField, unitLabel, unitOf } from '@model/books/weight'
import { weekText } from '@model/dayText'
import { actionSheet, ask } from '@/shell/dialogs'
import { recordActions } from '@/use/recordActions'
import { $api } from '@/utils/api'
import { TIMES } from './look'
import UKeyboardQv from './UKeyboardQv.vue'

/** The actions for the days of the current member. The page is loaded again after each write. */
export function dayActions(
  shown: () => { member: Member; days: readonly DayEntry[] } | undefined,
  page: { refresh: (failed: string) => unknown },
) {
  const changed = () => page.refresh('获取记录失败')

  /** The keypad stays with the member for whom it was opened. */
  function enter(field: WeightField | 'height' | 'targetWeight', day?: string) {
    const of = shown()
    if (of) void ask(UKeyboardQv, { member: of.member, recordList: of.days, field, day, saved: changed })
  }

  async function add(day: string) {
    const rows = TIMES.map(({ field, text, glyph }) => ({ key: field, text, glyph }))
    const field = await actionSheet(rows, { title: `${day} ${weekText(day)}` })
    if (field) enter(field, day)
  }

  function showActions(entry: DayEntry) {
    const unit = unitLabel(unitOf(shown()!.member))
    const editing = ({ field, text, glyph }: (typeof TIMES)[number]) => ({
      text: `编辑${text}体重`,
      about: entry[field] ? `当前：${entry[field]}${unit}` : '暂未记录',
      glyph,
      run: () => enter(field, entry.time),
    })
    const values = TIMES.filter(({ field }) => entry[field]).map(({ field, text }) => `${text[0]} ${entry[field]}${unit}`)
    return recordActions(
      {
        morning: editing(TIMES[0]),
        evening: editing(TIMES[1]),
        remove: {
          text: '删除记录',
          about: '删除该天全部记录，不可恢复',
          ask: { title: '确认删除', text: `删除「${entry.time}」的体重记录后将无法恢复，确定要删除吗？`, confirm: '删除' },
          run: () => $api.deleteWeight({}, entry.id),
        },
      },
      { title: `${entry.time} ${weekText(entry.time)}`, text: values.join(' · '), changed },
    )
  }

  return { enter, add, showActions }
}

export type DayActions = ReturnType<typeof dayActions>
