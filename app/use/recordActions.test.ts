import { beforeEach, expect, test, vi } from 'vitest'
import { actionSheet, modal } from '@/shell/dialogs'
import { toast } from '@/shell/notice'
import { recordActions } from './recordActions'

vi.mock('@/shell/dialogs', () => ({ actionSheet: vi.fn(), modal: vi.fn() }))
vi.mock('@/shell/closeUp', () => ({ closeUp: () => () => {} }))
vi.mock('@/shell/notice', () => ({ toast: vi.fn(), toastDone: vi.fn(), showLoading: vi.fn(), hideLoading: vi.fn() }))
vi.mock('@/utils/requset', () => ({ isDone: ({ code }: { code: number }) => code === 200 }))
beforeEach(() => void vi.resetAllMocks())

test('the rows are in the given order, and offer to undo what is already done', async () => {
  const run = vi.fn()
  await recordActions({ pin: { on: 1, run }, copy: false, archive: run, edit: { text: '修改', run } })
  expect(vi.mocked(actionSheet).mock.calls[0]![0].map(({ text }) => text)).toEqual(['取消置顶', '归档', '修改'])
  expect(run).not.toHaveBeenCalled()
})

test.each([
  { key: 'pin', agrees: false, code: 200, sent: 1, changes: 1 },
  { key: 'pin', agrees: false, code: 500, sent: 1, changes: 0 },
  { key: 'archive', agrees: false, code: 200, sent: 0, changes: 0 },
  { key: 'archive', agrees: true, code: 200, sent: 1, changes: 1 },
  { key: 'remove', agrees: false, code: 200, sent: 0, changes: 0 },
  { key: 'remove', agrees: true, code: 500, sent: 1, changes: 0 },
])('$key, confirmed: $agrees, code of the reply: $code', async ({ key, agrees, code, sent, changes }) => {
  vi.mocked(actionSheet).mockResolvedValueOnce(key)
  vi.mocked(modal).mockResolvedValue(agrees)
  const run = vi.fn(async () => ({ code, msg: '不行', data: null }))
  const changed = vi.fn()
  expect(await recordActions({ pin: run, archive: { ask: { text: '归档？' }, run }, remove: run }, { changed })).toBe(!!changes)
  expect(run).toHaveBeenCalledTimes(sent)
  expect(changed).toHaveBeenCalledTimes(changes)
  expect(vi.mocked(toast).mock.calls).toEqual(code === 200 ? [] : [['不行']])
})

test('after cancelling, the user is back in the sheet if it stays open', async () => {
  vi.mocked(actionSheet).mockResolvedValueOnce('remove')
  expect(await recordActions({ remove: { stays: true, run: vi.fn() } })).toBe(false)
  expect(actionSheet).toHaveBeenCalledTimes(2)
})
