import { type Girth, MEASURES, type Measure, PLACES, labelOf } from '@model/books/bodyCircumference'
import { weekText } from '@model/dayText'
import type { Emptiness } from '@/components/screen/EmptyState.vue'
import { actionSheet } from '@/shell/dialogs'
import { router, topScreen } from '@/shell/router'
import { recordActions } from '@/use/recordActions'
import { $api } from '@/utils/api'

export const ACCENT = '#B8909A'

/** An increase is red, and a decrease green. */
export const changeColour = (change?: number) => (change ? `var(--${change > 0 ? 'red' : 'green'})` : undefined)

export const emptiness = (title: string, text: string): Emptiness => ({ drawing: 'straight-ruler', title, text, action: '开始记录' })

export const loadMonth = (month: string) => $api.listGirth({ queryYear: month.slice(0, 4), queryMonth: month.slice(5, 7) })

export const edit = (item?: Girth) => router.open('/pages/bodyCircumference/addBodyCircumference', { item, list: topScreen.value?.key })

/** Returns the chosen measurement, or the same one if the user cancels. */
export async function pickMeasure(chosen: Measure) {
  const rows = MEASURES.map((key) => ({ key, text: labelOf(key), about: PLACES[key] }))
  return (await actionSheet(rows, { title: '选择查看指标', chosen })) ?? chosen
}

export const showActions = (record: Girth, { about, ...rest }: { about: string; text?: string; changed: () => unknown }) =>
  recordActions(
    {
      edit: { text: '编辑记录', about, run: () => edit(record) },
      remove: {
        text: '删除记录',
        about: '删除后不可恢复',
        ask: { title: '确认删除', text: `删除「${record.time}」的体围记录后将无法恢复，确定要删除吗？`, confirm: '删除' },
        run: () => $api.deleteGirth({}, record.id),
      },
    },
    { title: `${record.time} ${weekText(record.time)}`, ...rest },
  )
