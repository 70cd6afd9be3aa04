import { expect, test, vi } from 'vitest'
import { loadMembers } from './members'

const stored = vi.hoisted((): object[] => [])
vi.mock('@/utils/requset', () => ({ isDone: ({ code }: { code: number }) => code === 200 }))
vi.mock('@/utils/api', () => ({
  $api: {
    listHeight: async () => ({ code: 200, data: [...stored] }),
    updateHeight: async (member: object) => ({ code: 200, data: stored.push(member) }),
  },
}))

test('a new user gets one default member, even if two requests overlap', async () => {
  const replies = await Promise.all([loadMembers(), loadMembers(), loadMembers()])
  expect(replies.map(({ data }) => data.map(({ name }) => name))).toEqual([['默认用户'], ['默认用户'], ['默认用户']])
})
