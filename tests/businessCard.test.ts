import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { pickFiles } from './picking'
import { button, shows } from './reading'
import { doubleTap, fingers, longPress, middleOf } from './touch'

const journey = useJourney()
const HUB = '/pages/businessCard/listBusinessCard'

const quoted = (text: string) => encodeURIComponent(text).replaceAll('%', '=')
const exported = (count: number) =>
  Array.from({ length: count }, (_, i) => {
    const name = `FN;CHARSET=UTF-8;ENCODING=QUOTED-PRINTABLE:${quoted('安曾单解李'[i % 5]!)}=\r\n${i}`
    return `BEGIN:VCARD\r\nVERSION:2.1\r\n${name}\r\nTEL;CELL:${13_800_000_000 + i}\r\nEND:VCARD\r\n`
  }).join('')

test('2,000 contacts are backed up and restored twice without duplicates, and are found by their letters', async () => {
  const { page, token } = await journey.signedIn()
  const inCloud = async () => (await journey.call('listCard', {}, { token })).data.length
  const give = (text: string) =>
    pickFiles(page.getByText('选择 vCard 文件'), { name: '联系人.vcf', mimeType: 'text/vcard', buffer: Buffer.from(text) })
  await page.getByRole('button', { name: '通讯录备份' }).tap()
  const hub = screen(page, 'businessCard/listBusinessCard')
  for (const _ of [1, 2]) {
    await hub.getByText('备份到云端').tap()
    await give(exported(2000) + exported(3))
    await page.getByText('将备份 2000 个').waitFor()
    await Promise.all([page.waitForResponse(/batchAdd/), button(page, '确定').tap()])
    await shows(hub, '2000本地联系人2000云端联系人✓已同步')
    expect(await inCloud()).toBe(2000)
  }

  async function restore(present: string) {
    await hub.getByText('从云端恢复').tap()
    await button(page, '确定').tap()
    await give(present)
  }
  await restore('not a card')
  await page.getByText('获取联系人失败').waitFor()
  const [download] = await Promise.all([page.waitForEvent('download'), restore(exported(500))])
  await shows(page.getByRole('alertdialog'), '已把1500个联系人放进文件“恢复的联系人.vcf”，跳过500个已存在')
  await button(page, '知道了').tap()
  const handed = await readFile(await download.path(), 'utf8')
  expect(handed.match(/BEGIN:VCARD/g)).toHaveLength(1500)
  await restore(exported(500) + handed)
  await page.getByText('所有联系人已存在').waitFor()

  await hub.getByText('查看已备份的联系人').tap()
  const list = screen(page, 'businessCard/cloudBussinessCard')
  const index = list.getByRole('navigation')
  await shows(index, 'ALSXZ')
  const finger = await fingers(page)
  await finger.down(await middleOf(index.getByText('A')))
  for (const [letter, first] of Object.entries({ S: '单2', X: '解3', Z: '曾1' })) {
    const { x, y } = (await index.getByText(letter).boundingBox())!
    await finger.move({ x, y: y + 5 })
    await expect
      .poll(() => list.getByText(first, { exact: true }).evaluate((row) => Math.abs(row.getBoundingClientRect().top - 170) < 40))
      .toBe(true)
  }
  await finger.up()
  expect(await list.locator('article').count()).toBeLessThan(50)

  // The selection stays after the search, and is deleted in one go.
  await button(list, '批量').tap()
  await list.getByText('曾1', { exact: true }).tap()
  await list.getByPlaceholder('搜索联系人').fill('安')
  await list.getByText('全选').tap()
  await button(list, '删除 (401)').tap()
  await button(page, '删除').tap()
  await list.getByText('未找到联系人').waitFor()
  expect(await inCloud()).toBe(1599)
})

test("contacts from the browser's picker are backed up, and one of them is edited, pinned and shown", async () => {
  const { page } = await journey.signedIn()
  await page.addInitScript(() =>
    Object.assign(navigator, {
      contacts: {
        select: async () => [
          { name: ['张三'], tel: ['13800138000', '010-1'] },
          { name: ['无号'], tel: [] },
        ],
      },
    }),
  )
  await page.goto(HUB)
  await page.getByText('备份到云端').tap()
  await page.getByText('从通讯录选择').tap()
  await button(page, '确定').tap()
  await page.getByText('查看已备份的联系人').tap()
  const list = screen(page, 'businessCard/cloudBussinessCard')
  await longPress(list.getByText('张三'))
  await page.getByText('修改联系人信息').tap()
  await page.getByLabel('姓名').fill('张&三%')
  await page.getByLabel('电话').fill('\u202d13800138000\u202c；010-1')
  await button(page, '保存联系人').tap()
  await longPress(list.getByText('张&三%'))
  await page.getByText('优先显示此联系人').tap()
  await page.getByText('已置顶').waitFor()
  await list.getByText('张&三%').tap()
  const detail = screen(page, 'businessCard/userDetail')
  await detail.waitFor()
  await page.reload()
  await shows(detail, '张&三%云端存储·2个号码联系方式13800138000手机号码1010-1手机号码2')
})

test("the next account on the phone can't see the contacts that were read", async () => {
  const { page } = await journey.signedIn()
  const hub = screen(page, 'businessCard/listBusinessCard')
  await button(page, '通讯录备份').tap()
  await hub.getByText('备份到云端').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('选择 vCard 文件').tap()])
  await chooser.setFiles({ name: '联系人.vcf', mimeType: 'text/vcard', buffer: Buffer.from(exported(3)) })
  await button(page.getByRole('alertdialog'), '取消').tap()
  await shows(hub, '3本地联系人')
  await button(hub, '返回').tap()

  await journey.changeAccount(page)
  await button(page, '通讯录备份').tap()
  await shows(hub, '–本地联系人')
})

test("the native app adds the missing contacts to the phone's address book, and reports the ones that have failed", async () => {
  const { page, token } = await journey.signedIn()
  await journey.call(
    'batchAddCard',
    [
      { name: '甲', phone: '1; ;2' },
      { name: '乙', phone: '3' },
      { name: '坏', phone: '4' },
    ],
    { token },
  )
  await page.addInitScript(() => {
    const book = [{ displayName: '乙', phoneNumbers: [{ value: '3' }] }]
    const Contacts = {
      requestPermission: async () => true,
      readAll: () => new Promise((done) => setTimeout(done, 300, book)),
      async create({ givenName, phoneNumbers }: { givenName: string; phoneNumbers: { value: string }[] }) {
        if (givenName === '坏') throw new Error('refused')
        book.push({ displayName: givenName, phoneNumbers })
      },
    }
    Object.assign(window, { tessalyPlugins: { Contacts } })
  })
  await page.goto(HUB)
  await shows(screen(page, 'businessCard/listBusinessCard'), '1本地联系人')
  await doubleTap(page.getByText('备份到云端'))
  await button(page, '确定').tap()
  await page.getByText('备份成功').waitFor()
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  for (const told of ['成功恢复 1 个联系人，跳过 1 个已存在，1 个失败', '恢复失败，请检查权限后重试']) {
    await page.getByText('从云端恢复', { exact: true }).tap()
    await button(page, '确定').tap()
    await page.getByText(told).waitFor()
  }
  await page.getByText('查看手机通讯录').tap()
  await shows(screen(page, 'businessCard/localBussinessCard'), '2人')
})

test("a contact that is much too long doesn't prevent the backup of the others, and the last of 27 letters can be reached on a small phone", async () => {
  const { page } = await journey.signedIn()
  await page.setViewportSize({ width: 320, height: 568 })
  await page.addInitScript(() => {
    const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ#'].map((letter) => ({ name: [`${letter}先生`], tel: ['1'] }))
    const monster = { name: ['长'.repeat(900)], tel: Array.from({ length: 900 }, () => '13800138000') }
    Object.assign(navigator, { contacts: { select: async () => [...letters, monster] } })
  })
  await page.goto(HUB)
  await page.getByText('备份到云端').tap()
  await page.getByText('从通讯录选择').tap()
  await button(page, '确定').tap()
  await shows(screen(page, 'businessCard/listBusinessCard'), '28云端联系人')
  await page.getByText('查看已备份的联系人').tap()
  const list = screen(page, 'businessCard/cloudBussinessCard')
  await list.getByRole('navigation').getByText('#').tap()
  await list.getByText('#先生').waitFor()
  const { y, height } = (await list.getByRole('navigation').getByText('#').boundingBox())!
  expect(y + height).toBeLessThan((await button(list, '添加联系人').boundingBox())!.y + 1)
})
