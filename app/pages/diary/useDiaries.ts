import { clockOf } from '@model/day'
import type { DiaryDigest } from '@model/books/diary'
import { groupBy } from '@model/group'
import { lineText } from '@model/plainText'
import { wordsOf } from '@model/search'
import { computed, watch } from 'vue'
import { writtenSource } from '@/common/sources'
import { clock } from '@/shell/clock'
import { router } from '@/shell/router'
import { digestList } from '@/use/digestList'
import { $api } from '@/utils/api'
import { createReaderContext } from '@/utils/readerContext'
import type { Envelope } from '@/utils/requset'

/** An entry as the lists show it. Its fields are only declared, because defining them takes most of the time in a long diary. */
export class Diary {
  declare readonly id: number
  /** The time that the entry is about. */
  declare readonly time: string
  declare readonly updateTime: string
  declare readonly revision: number
  /** The text without its pictures, as HTML. */
  declare readonly body: string
  /** The address of the first picture, or "" if there is none. */
  declare readonly picture: string
  /** The day that the entry belongs to. */
  declare readonly day: string
  declare private line: string | undefined
  declare private lower: string | undefined

  constructor(row: Required<DiaryDigest>) {
    this.id = row.id
    this.time = row.time || row.createTime
    this.updateTime = row.updateTime
    this.revision = row.revision
    this.body = row.body
    this.picture = writtenSource(row.picture)
    this.day = this.time.slice(0, 10)
  }
  /** The text in one line. It is only made when it is needed, because a diary may be long. */
  get plain(): string {
    return (this.line ??= lineText(this.body))
  }
  /** The same text in the form that the search needs. */
  get searched(): string {
    return (this.lower ??= this.plain.toLowerCase())
  }
}

const useList = digestList(
  'diary',
  (query) => $api.listDiary(query) as unknown as Promise<Envelope<DiaryDigest[]>>,
  (row) => new Diary(row),
  (id, group) => {
    const day = String(group)
    return { id, time: `${day.slice(0, 4)}-${day.slice(4, 6)}-${day.slice(6)}` }
  },
)

/** Prepares the texts for the search, a few at a time, before the user needs them. */
function prepare(diaries: readonly Diary[], from = 0) {
  const next = from + 100
  if (from < diaries.length && diaries.slice(from, next).every(({ searched }) => searched !== undefined))
    setTimeout(prepare, 20, diaries, next)
}

/** The user's entries, the newest day first. */
export function useDiaries(how?: Parameters<typeof useList>[0]) {
  const page = useList(how)
  watch(page.data, (diaries = []) => setTimeout(prepare, 200, diaries))
  const days = computed(() => groupBy(page.data.value ?? [], ({ day }) => day))
  return {
    ...page,
    days,
    /** Whether texts of that day are still loading. */
    isAwaited: (day: string) => !!days.value.get(day)?.some(({ revision }) => revision < 0),
    /** Opens the editor for a new entry on that day, at the current time. */
    write: (day: string) =>
      router.open('/pages/diary/addDiaryFinal', { id: 0, userId: page.user.value?.id, nowTime: `${day} ${clockOf(clock.now())}` }),
  }
}

export const isFound = (diary: Diary, search: string) => wordsOf(search.toLowerCase()).every((word) => diary.searched.includes(word))

/** Opens the entry in the reader, where the user can page through the list. */
export const readDiary = (diary: Diary, list: readonly Diary[], filters: object) =>
  router.open('/pages/common/recordReader', {
    type: 'diary',
    id: diary.id,
    // Before its text arrives, an entry only has a day, and the list has the newest one first.
    contextKey: createReaderContext('diary', list.at(-1)?.revision === -1 ? [...list].reverse() : list, diary.id, filters),
  })
