import { computed } from 'vue'
import { toast } from '@/shell/notice'
import { type Envelope, isDone, replyWith } from '@/utils/requset'
import { useUserPage } from './useUserPage'

/**
 * A screen that lists the records of many years. They are loaded page by page, for `<LongList :list="rows" :more="more">`, and
 * the server calculates the figures for all of them. Each time the screen is shown, it loads as many pages as before, so that the
 * list stays where it was.
 */
export function usePagedList<T extends { id: number }, F>(
  loadRows: (page: { pageNum: number; pageSize: number }, search: string) => Promise<Envelope<T[]>>,
  loadFigures: (search: string) => Promise<Envelope<F>> = async () => replyWith(undefined as never),
  ms?: number,
  pageSize = 50,
) {
  type Loaded = { search: string; figures: F; pages: T[][] }
  const loadPage = (i: number, search: string) => loadRows({ pageNum: i + 1, pageSize }, search)

  let wanted = ''
  async function load(): Promise<Envelope<Loaded>> {
    const search = wanted
    const length = data.value?.search === search ? data.value.pages.length : 1
    const [figures, ...pages] = await Promise.all([loadFigures(search), ...Array.from({ length }, (_, i) => loadPage(i, search))])
    const reply = pages.find((reply) => !isDone(reply)) ?? figures
    return { ...reply, data: { search, figures: figures.data, pages: pages.map(({ data }) => data) } }
  }
  const page = useUserPage(load, ms)
  const { data } = page

  async function loadNext() {
    const before = data.value!
    const reply = await loadPage(before.pages.length, before.search)
    if (data.value !== before) return
    if (isDone(reply)) data.value = { ...before, pages: [...before.pages, reply.data] }
    else toast('加载失败')
  }
  async function find(search: string) {
    wanted = search
    await page.refresh('')
    if (wanted === search && data.value?.search !== search) toast('加载失败')
  }

  return {
    page,
    find,
    /** The search that the rows and figures belong to. */
    search: computed(() => data.value?.search),
    figures: computed(() => data.value?.figures),
    // If a record is added on another phone, the last row of a page moves to the next page and comes twice.
    rows: computed(() => [...new Map(data.value?.pages.flat().map((row) => [row.id, row])).values()]),
    /** Undefined once all rows are loaded. */
    more: computed(() => (data.value?.pages.at(-1)!.length === pageSize ? loadNext : undefined)),
  }
}
