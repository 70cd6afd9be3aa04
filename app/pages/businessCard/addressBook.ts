import { type Contact, numbersOf, storable } from '@model/books/businessCard'
import { shallowRef } from 'vue'
import { type SheetRow, actionSheet } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { saveFile } from '@/shell/files'
import { hideLoading, showLoading, toast } from '@/shell/notice'
import { goesOnTo } from '@/shell/permissions'
import { asInternalAction, chooseFiles } from '@/shell/pictures'
import { plugin } from '@/shell/plugins'

/*
 * The phone's address book. Only the installed app can read and write it. A browser only gets what the user chooses in its
 * contact picker or as a vCard file, and can only give a file back.
 */

interface ContactPicker {
  select(fields: string[], options: { multiple: boolean }): Promise<{ name?: string[]; tel?: string[] }[]>
}
const picker = () => (navigator as { contacts?: ContactPicker }).contacts

export const isDirect = () => !!plugin('Contacts')

/** The contacts with a number, as they were last read. They are only kept in memory. Undefined until they are known. */
export const phoneContacts = shallowRef<Contact[]>()
events.on('accountChanged', () => (phoneContacts.value = undefined))

export const mayOpen = async () => (await goesOnTo('READ_CONTACTS')) && plugin('Contacts')!.requestPermission()

async function readDirectly(): Promise<Contact[]> {
  if (!(await mayOpen())) throw new DOMException('no access', 'NotAllowedError')
  const all = await plugin('Contacts')!.readAll()
  return all.map(({ displayName, phoneNumbers }) => ({
    name: displayName ?? '',
    phone: phoneNumbers?.map(({ value }) => value).join(';') ?? '',
  }))
}

interface Reading {
  /** Tells the user what the contacts are needed for. */
  title?: string
  /** A choice that doesn't need the address book, and the contacts that it stands for. */
  otherwise?: Omit<SheetRow, 'key'> & { contacts: Contact[] }
  refused?: string
}

/** With pictures such a file may have fifty megabytes. */
async function readFile(file: File): Promise<Contact[]> {
  showLoading('正在读取通讯录...', true)
  try {
    return (await import('./vCard')).readVCards(new Uint8Array(await file.arrayBuffer()))
  } finally {
    hideLoading()
  }
}

async function askForContacts({ title = '读取手机通讯录', otherwise }: Reading): Promise<Contact[] | undefined> {
  const rows: (SheetRow | undefined)[] = [
    picker() && { key: 'picker', glyph: 'users', text: '从通讯录选择', about: '在弹出的列表里点“全选”' },
    { key: 'file', glyph: 'file-text', text: '选择 vCard 文件', about: '先在手机通讯录里导出 .vcf 文件' },
    otherwise && { key: 'otherwise', ...otherwise },
  ]
  const source = await actionSheet(
    rows.filter((row) => !!row),
    { title, text: '浏览器不能直接读取通讯录，需要你来选择' },
  )
  if (source === 'otherwise') return otherwise!.contacts
  if (source === 'picker') {
    const picked = await asInternalAction(() => picker()!.select(['name', 'tel'], { multiple: true }))
    return picked.length ? picked.map(({ name, tel }) => ({ name: name?.[0] ?? '', phone: tel?.join(';') ?? '' })) : undefined
  }
  const [file] = source ? await chooseFiles({ accept: '.vcf,.vcard,text/vcard,text/x-vcard' }) : []
  return file && readFile(file)
}

/** Reads the address book again. Undefined if that wasn't possible. The user has then been told why. */
export async function readAddressBook(reading: Reading = {}): Promise<Contact[] | undefined> {
  try {
    const all = await (isDirect() ? readDirectly() : askForContacts(reading))
    return all && (phoneContacts.value = all.map(storable).filter(({ phone }) => numbersOf(phone).length))
  } catch (error) {
    if (isDirect()) phoneContacts.value = []
    toast((error as Error).name === 'NotAllowedError' ? (reading.refused ?? '无法访问通讯录') : '获取联系人失败')
  }
}

/** Adds a contact to the phone's own address book. Returns whether it was saved. */
export async function createContact({ name, phone }: Contact): Promise<boolean> {
  const phoneNumbers = numbersOf(phone).map((number) => ({ type: '手机', value: number.trim(), preferred: true }))
  try {
    await plugin('Contacts')!.create({ givenName: name, phoneNumbers })
    return true
  } catch {
    return false
  }
}

/** Nobody can know whether the phone imports the file, so the content of its address book is unknown afterwards. */
export async function handOverContacts(contacts: readonly Contact[], fileName: string) {
  const { writeVCards } = await import('./vCard')
  saveFile(new Blob([writeVCards(contacts)], { type: 'text/vcard' }), fileName)
  phoneContacts.value = undefined
}
