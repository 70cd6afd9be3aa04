import { type ActivityKind, type ItemType, MATTER_PICTURE, NAME_MOST, REMARK_MOST, type TimeEntry } from '@model/books/loveTime/time'
import { ref, shallowReactive } from 'vue'
import type { GlyphName } from '@/components/glyphs'
import { clock } from '@/shell/clock'
import { useLoad } from '@/use/useLoad'
import type { PageState } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { type Envelope, isDone } from '@/utils/requset'

export const KINDS: Record<ItemType, { text: string; colour: string; glyph: GlyphName }> = {
  habit: { text: '习惯', colour: '#7BAF7B', glyph: 'plant-fill' },
  target: { text: '目标', colour: '#7BA3AF', glyph: 'target-fill' },
  plan: { text: '学习计划', colour: '#8B89A9', glyph: 'graduation-cap-fill' },
  matter: { text: '四象限', colour: '#AF9A7B', glyph: 'squares-four-fill' },
  timeline: { text: '时间线', colour: '#7BA3AF', glyph: 'clock-countdown-fill' },
  time: { text: '自定义', colour: '#9A7BAF', glyph: 'timer-fill' },
}

const PICTURES: Partial<Record<ItemType, string>> = { matter: MATTER_PICTURE, timeline: MATTER_PICTURE, plan: '/profile/icon/books.svg' }

export const pictureOf = ({ type, itemType }: TimeEntry) => type?.iconUrl || PICTURES[itemType] || ''

/** Something that the user can spend time on. */
export interface Activity {
  itemType: ActivityKind
  itemId: number | null
  name: string
  iconUrl: string
  /** The note of a timer begins with this. */
  remark: string
  /** Only for a schedule: "09:00 - 10:00". */
  hours?: string
}

export const isSame = (a: Activity, b: Activity) => a.itemType === b.itemType && a.itemId === b.itemId

const cut = (text: string, most: number) => [...text].slice(0, most).join('')

function activity(itemType: ActivityKind, row: { id: number | null; name: string; iconUrl?: string; remark?: string }): Activity {
  const name = cut(row.name.trim() || KINDS[itemType].text, NAME_MOST)
  return { itemType, itemId: row.id, name, iconUrl: row.iconUrl || MATTER_PICTURE, remark: cut(row.remark ?? '', REMARK_MOST) }
}

export const activityOf = (entry: TimeEntry) =>
  activity(entry.itemType as ActivityKind, { id: entry.itemId, name: entry.name, iconUrl: pictureOf(entry) })

/** The user's activities by their kind. If a list can't be loaded, it stays as it was. */
export function useActivities() {
  const lists = shallowReactive<Record<ActivityKind, Activity[]>>({ habit: [], target: [], matter: [], timeline: [], time: [] })

  async function fill<T>(kind: ActivityKind, asked: Promise<Envelope<T>>, read: (data: T) => Activity[]) {
    const reply = await asked
    if (isDone(reply)) lists[kind] = read(reply.data)
    // The existing ones may belong to another day.
    else if (kind === 'timeline') lists[kind] = []
    return isDone(reply)
  }
  const state = ref<PageState>('loading')
  const { begin } = useLoad(() => reload())
  async function reload() {
    const arrived = begin()
    const filled = await Promise.all([
      fill('habit', $api.countByTypeHabit(), (groups) =>
        Object.values(groups)
          .flat()
          .map((row) => activity('habit', row)),
      ),
      // The `remark` of a target is its colour.
      fill('target', $api.listTarget({ status: 0 }), (targets) => targets.map((row) => activity('target', { ...row, remark: '' }))),
      fill('matter', $api.listMatter({ isComplete: 0 }), (matters) =>
        matters.map((matter) => activity('matter', { ...matter, name: matter.title })),
      ),
      fill('timeline', $api.listSchedule({ time: clock.today() }), (schedules) =>
        schedules.map((row) => ({ ...activity('timeline', row), hours: `${row.startTime.slice(0, 5)} - ${row.endTime.slice(0, 5)}` })),
      ),
      fill('time', $api.listTypeTimeList({ category: 'time' }), (classes) => classes.map((row) => activity('time', row))),
    ])
    if (filled.every(Boolean)) arrived()
    if (state.value !== 'ready') state.value = filled.includes(true) ? 'ready' : 'failed'
  }
  return { lists, state, reload }
}
