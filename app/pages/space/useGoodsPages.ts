import type { Goods, GoodsPage, GoodsQuery } from '@model/books/space'
import { type Ref, computed, watch } from 'vue'
import { toast } from '@/shell/notice'
import { latestOnly } from '@/use/latestOnly'
import { useUserPage } from '@/use/useUserPage'
import { useWidget } from '@/use/useWidget'
import { $api } from '@/utils/api'
import { type Envelope, isDone } from '@/utils/requset'
import { takesSnapshots } from '@/utils/widgetFeed'
import { spaceWidget } from './spaceWidget'

/** What a list of goods shows. It is replaced as a whole. */
export interface Choice {
  spaceId: number
  status: number
  name: string
  orderType: number
}

export const queryOf = ({ spaceId, status, name }: Choice): GoodsQuery => ({ status: status || '', name, ...(spaceId ? { spaceId } : {}) })

const SIZE = 10
const ALL = 9999

interface Loaded extends GoodsPage {
  choice: Choice
  /** How many rows were requested so far. */
  size: number
  hasMore: boolean
}

/** The chosen goods, page by page. Rows are stored together with the choice that they belong to, and never shown for another. */
export function useGoodsPages(choice: Ref<Choice>) {
  const ask = (of: Choice, pageNum: number, pageSize: number) =>
    $api.listGoodsListPage({ ...queryOf(of), orderType: of.orderType, pageNum, pageSize })

  /** Whether a changed stock may have removed a row or moved it, so that the pages no longer fit together. */
  let isShifted = false
  /** The rows after which the next page is being loaded. */
  let extending: Goods[] | undefined

  // Each time the screen is shown, it loads as many rows as before, so that the list stays where it was.
  const page = useUserPage(async (): Promise<Envelope<Loaded>> => {
    const asked = choice.value
    const size = Math.min(loaded.value?.size ?? SIZE, ALL - (ALL % SIZE))
    const reply = await ask(asked, 1, size)
    if (isDone(reply)) void feedWidget()
    return { ...reply, data: { ...reply.data, choice: asked, size, hasMore: isDone(reply) && reply.data.rows.length === size } }
  })
  const { data } = page
  const loaded = computed((): Loaded | undefined => (data.value?.choice === choice.value ? data.value : undefined))
  watch(choice, page.retry)
  useWidget(spaceWidget)

  async function loadNext() {
    const before = loaded.value
    if (!before || extending === before.rows) return
    const size = before.size + SIZE
    const isAnew = isShifted && size <= ALL
    extending = before.rows
    const reply = await (isAnew ? ask(before.choice, 1, size) : ask(before.choice, size / SIZE, SIZE))
    if (extending === before.rows) extending = undefined
    if (loaded.value?.rows !== before.rows) return
    if (!isDone(reply)) return toast('加载失败')
    if (isAnew) isShifted = false
    const known = new Set(isAnew ? [] : before.rows.map(({ id }) => id))
    const fresh = reply.data.rows.filter(({ id }) => !known.has(id))
    const rows = isAnew ? fresh : [...before.rows, ...fresh]
    data.value = { ...before, size, rows, counts: reply.data.counts, hasMore: reply.data.rows.length === (isAnew ? size : SIZE) }
  }

  const latestGoods = latestOnly()
  /** The widget counts all goods, even while the user searches here. */
  async function feedWidget() {
    if (!takesSnapshots()) return
    const reply = await latestGoods(ask({ ...choice.value, spaceId: 0, status: 0, name: '' }, 1, ALL))
    if (reply && isDone(reply)) spaceWidget.sync({ user: page.user.value, items: reply.data.rows })
  }

  const latestCounts = latestOnly()
  /** Called after a change of stock. */
  async function loadSummary() {
    void feedWidget()
    const asked = choice.value
    const reply = await latestCounts(ask({ ...asked, status: 0 }, 1, 1))
    if (reply && isDone(reply) && data.value?.choice === asked) data.value = { ...data.value, counts: reply.data.counts }
  }

  function showStock({ id }: Goods, num: number) {
    isShifted = true
    data.value = { ...data.value!, rows: data.value!.rows.map((row) => (row.id === id ? { ...row, num } : row)) }
  }

  return {
    page,
    rows: computed(() => loaded.value?.rows ?? []),
    counts: computed(() => data.value?.counts),
    /** Undefined once all rows are loaded. */
    more: computed(() => (loaded.value?.hasMore ? loadNext : undefined)),
    showStock,
    loadSummary,
  }
}
