import { clockOf } from '@model/day'
import type { DiaryDigest } from '@model/diary'
import { lineText } from '@model/plainText'
import { computed } from 'vue'
import { pictureSource } from '@/common/html'
import { clock } from '@/shell/clock'
import { router } from '@/shell/router'
import { digestList } from '@/use/digestList'
import { $api } from '@/utils/api'
import { createReaderContext } from '@/utils/readerContext'
import type { Envelope } from '@/utils/requset'

/** An entry as the lists show it. */
export interface Diary extends Required<DiaryDigest> {
  /** The day that it belongs to. */
  day: string
  /** Its text in one line, and as the search looks at it. */
  plain: string
  searched: string
}

const useList = digestList(
  'diary',
  (query) => $api.listDiary(query) as unknown as Promise<Envelope<DiaryDigest[]>>,
  (row): Diary => {
    const plain = lineText(row.body)
    const day = (row.time || row.createTime).slice(0, 10)
    return { ...row, picture: pictureSource(row.picture), day, plain, searched: plain.toLowerCase() }
  },
)

/** The user's entries, the newest day first. */
export function useDiaries() {
  const page = useList()
  const days = computed(() => {
    const days = new Map<string, Diary[]>()
    for (const diary of page.data.value ?? []) days.set(diary.day, [...(days.get(diary.day) ?? []), diary])
    return days
  })
  return {
    ...page,
    days,
    /** Opens the editor for a new entry of the day, at this time of day. */
    write: (day: string) =>
      router.open('/pages/diary/addDiaryFinal', { id: 0, userId: page.user.value?.id, nowTime: `${day} ${clockOf(clock.now())}` }),
  }
}

/** Whether the entry says what is searched, in whatever case. */
export const isFound = (diary: Diary, search: string) => !search || diary.searched.includes(search.toLowerCase())

/** Opens the entry in the reader, which steps through the list. */
export const readDiary = (diary: Diary, list: readonly Diary[], filters: object) =>
  router.open('/pages/common/recordReader', {
    type: 'diary',
    id: diary.id,
    contextKey: createReaderContext('diary', list, diary.id, filters),
  })
