import { type OnlineBookItem, PAGE_SIZE, SOURCES, type Source } from '@model/books/read/online'
import { reactive } from 'vue'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

const TIP_MS = 3000

/** One search for a keyword. A newer one has a state of its own, so that late replies can't reach it. */
export function onlineSearch(keyword: string, first: Source) {
  const state = reactive({
    /** Whose hits are shown. */
    source: first,
    /** The one that is asked at the moment for a first page. */
    asking: first as Source | undefined,
    counts: {} as Partial<Record<Source, number>>,
    books: [] as OnlineBookItem[],
    total: 0,
    tip: '',
    /** Why there is no answer, if none of the sources gave one. */
    failure: '',
    hasMore: false,
    isLoadingMore: false,
    loadMore,
    stop: () => void (isStopped = true),
  })
  let [page, isStopped, hasAnswer, refusal] = [1, false, false, '']

  /** Adds a page's hits; answers the source's total, or nothing when it failed. */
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

  /** The chosen source, then the others until one has hits. */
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
