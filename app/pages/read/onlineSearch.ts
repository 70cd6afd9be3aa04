import { type OnlineBookItem, PAGE_SIZE, SOURCES, type Source } from '@model/books/read/online'
import { reactive } from 'vue'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

const TIP_MS = 3000

/** One search for a keyword. Each search has its own state, so that late replies can't change a newer one. */
export function onlineSearch(keyword: string, first: Source) {
  const state = reactive({
    /** The source whose results are shown. */
    source: first,
    /** The source whose first page is being requested. */
    asking: first as Source | undefined,
    counts: {} as Partial<Record<Source, number>>,
    books: [] as OnlineBookItem[],
    total: 0,
    tip: '',
    /** Why there are no results, if all sources have failed. */
    failure: '',
    hasMore: false,
    isLoadingMore: false,
    loadMore,
    stop: () => void (isStopped = true),
  })
  let [page, isStopped, hasAnswer, refusal] = [1, false, false, '']

  /** Adds a page of results. Returns the total number of the source, or undefined if it has failed. */
  async function load(source: Source, page: number) {
    const reply = await $api.searchBooks({ source, keyword, page })
    if (!isDone(reply)) {
      console.warn(`${SOURCES[source]} 搜索失败:`, reply.msg)
      refusal = reply.msg
      return
    }
    hasAnswer = true
    state.books.push(...reply.data.books.map((book) => ({ source: SOURCES[source], ...book })))
    state.hasMore = reply.data.books.length >= PAGE_SIZE
    return reply.data.total
  }

  async function loadMore() {
    if (state.isLoadingMore || !state.hasMore) return
    state.isLoadingMore = true
    if ((await load(state.source, page + 1)) !== undefined) page++
    state.isLoadingMore = false
  }

  function end(tip: string) {
    Object.assign(state, { tip, asking: undefined })
    setTimeout(() => (state.tip = ''), TIP_MS)
  }

  /** Tries the chosen source first, and then the others until one has results. */
  async function begin() {
    for (const source of new Set([first, ...(Object.keys(SOURCES) as Source[])])) {
      if (isStopped) return
      state.asking = source
      if (source !== first) state.tip = `${SOURCES[first]} 未找到结果，正在尝试 ${SOURCES[source]}...`
      const total = (await load(source, 1)) ?? 0
      state.counts[source] = total
      if (!state.books.length) continue
      Object.assign(state, { source, total })
      return end(source === first ? '' : `已自动切换到 ${SOURCES[source]}`)
    }
    if (hasAnswer) return end('所有搜索源均未找到结果')
    state.failure = refusal || '搜索失败'
    end('')
  }

  void begin()
  return state
}
