import { actionSheet, modal } from '@/shell/dialogs'
import { hideLoading, showLoading, toast } from '@/shell/notice'
import { router, topScreen } from '@/shell/router'
import { scanCode } from '@/shell/scan'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { editBook } from './books'

async function scanBook() {
  const isbn = await scanCode({ bars: true })
  if (!isbn) return
  const asking = topScreen.value
  showLoading('正在查询书籍...', true)
  const reply = await $api.getBookByISBN({ isbn })
  hideLoading()
  if (topScreen.value !== asking) return
  if (!isDone(reply)) toast('网络查询失败')
  else if (reply.data) await router.open('/pages/read/bookOnlineDetail', { bookInfo: reply.data })
  else if (await modal({ title: '未找到书籍', text: `未能在数据库中找到 ISBN: ${isbn} 的信息，是否手动录入？` })) await editBook({ isbn })
}

/** Offers the three ways to add a book. */
export async function showAddSheet() {
  const way = await actionSheet(
    [
      { key: 'scan', glyph: 'scan', text: '扫码藏书', about: '扫描书籍背后的 ISBN 条形码' },
      { key: 'search', glyph: 'magnifying-glass', text: '搜索书籍', about: '通过书名、作者或关键词在线查找' },
      { key: 'manual', glyph: 'pencil-simple', text: '手动录入', about: '自行填写书籍详情和上传封面' },
    ],
    { title: '添加书籍' },
  )
  if (way) await { scan: scanBook, search: () => router.open('/pages/read/bookOnline'), manual: editBook }[way]()
}
