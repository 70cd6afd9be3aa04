import { type Contact, distinct, isRestorable, missingFrom } from '@model/books/businessCard'
import { momentOf } from '@model/day'
import { dayText } from '@model/dayText'
import { ref } from 'vue'
import { clock } from '@/shell/clock'
import { modal } from '@/shell/dialogs'
import { toast, toastDone } from '@/shell/notice'
import { storage } from '@/shell/storage'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { createContact, handOverContacts, isDirect, phoneContacts, readAddressBook } from './addressBook'

const FILE_NAME = '恢复的联系人.vcf'

/** Backs up or restores the contacts, one at a time, and shows the progress. */
export function useContactSync(backedUp: () => unknown) {
  const progress = ref<{ title: string; percent: number; text: string }>()
  const lastSyncTime = ref(storage.getSync('lastSyncTime') ?? '')

  function saveLastSyncTime() {
    const now = momentOf(clock.now())
    lastSyncTime.value = `${dayText(now)} ${now.slice(11, 16)}`
    storage.setSync('lastSyncTime', lastSyncTime.value)
  }

  async function run(title: string, work: (tell: (percent: number, text: string) => void) => Promise<unknown>) {
    if (progress.value) return toast('操作进行中...')
    progress.value = { title, percent: 0, text: '准备中...' }
    try {
      await work((percent, text) => (progress.value = { title, percent, text }))
    } catch {
      toast('操作失败')
    }
    progress.value = undefined
  }

  let isReading = false
  async function backUp() {
    if (isReading) return
    const known = phoneContacts.value
    const otherwise = known?.length
      ? ({ glyph: 'check', text: `使用已读取的 ${distinct(known).length} 个联系人`, contacts: known } as const)
      : undefined
    // Reading the phone's address book takes a while and doesn't cover the screen. Without this a second tap would ask the question twice.
    isReading = isDirect()
    const read = await readAddressBook({ title: '选择要备份的联系人', otherwise })
    isReading = false
    if (!read) return
    const contacts = distinct(read)
    if (!contacts.length) return toast(isDirect() ? '本地暂无联系人' : '没有可备份的联系人')
    if (!(await modal({ title: '确认备份', text: `将备份 ${contacts.length} 个本地联系人到云端，云端已有的会保留。是否继续？` }))) return
    await run('正在备份联系人', async (tell) => {
      tell(60, '正在上传到云端...')
      const reply = await $api.batchAddCard(contacts)
      if (!isDone(reply)) return toast(reply.msg || '备份失败')
      saveLastSyncTime()
      toastDone('备份成功')
      backedUp()
    })
  }

  async function write(missing: Contact[], skipped: string, tell: (percent: number, text: string) => void) {
    let [restored, failed] = [0, 0]
    await Promise.all(
      missing.map(async (contact) => {
        const isSaved = await createContact(contact)
        if (isSaved) restored++
        else failed++
        const text = isSaved ? `已恢复 ${restored}` : `已处理 ${restored + failed}`
        tell(20 + Math.floor(((restored + failed) / missing.length) * 70), `${text}/${missing.length}`)
      }),
    )
    tell(100, '完成')
    await readAddressBook()
    if (!restored) return toast('恢复失败，请检查权限后重试')
    saveLastSyncTime()
    toastDone(`成功恢复 ${restored} 个联系人${skipped}${failed ? `，${failed} 个失败` : ''}`, 2500)
  }

  async function restore(cloudCount: number) {
    if (!cloudCount) return toast('云端暂无数据')
    if (!(await modal({ title: '确认恢复', text: `将从云端恢复 ${cloudCount} 个联系人到本地，不会删除现有联系人。是否继续？` }))) return
    // The address book is always read again, because contacts that were added since would be doubled otherwise.
    const present = await readAddressBook({
      title: '先读取现有联系人，以免重复',
      otherwise: { glyph: 'device-mobile', text: '通讯录是空的', about: '不做比对，取回全部联系人', contacts: [] },
      refused: '无法访问通讯录，请检查权限',
    })
    if (!present) return
    await run('正在恢复联系人', async (tell) => {
      const reply = await $api.listCard()
      if (!isDone(reply)) return toast('获取云端数据失败')
      const absent = missingFrom(present, reply.data)
      const missing = absent.filter(isRestorable)
      const [known, incomplete] = [reply.data.length - absent.length, absent.length - missing.length]
      if (!missing.length) return toast(known && !incomplete ? '所有联系人已存在' : '无新联系人需要恢复')
      const skipped = (known ? `，跳过 ${known} 个已存在` : '') + (incomplete ? `，${incomplete} 个缺少姓名或号码` : '')
      tell(20, `发现 ${missing.length} 个新联系人`)
      if (isDirect()) return write(missing, skipped, tell)
      await handOverContacts(missing, FILE_NAME)
      const text = `已把 ${missing.length} 个联系人放进文件“${FILE_NAME}”${skipped}。请打开下载的文件并导入通讯录，导入后才算恢复。`
      void modal({ title: '还差一步', text, cancel: '', confirm: '知道了' })
    })
  }

  return { progress, lastSyncTime, backUp, restore }
}
