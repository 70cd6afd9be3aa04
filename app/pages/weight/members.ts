import { DEFAULT_MEMBER, type Member, currentMember, dayEntries, unitOf } from '@model/books/weight'
import { hideLoading, showLoading, toast } from '@/shell/notice'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

let creation: Promise<unknown> = Promise.resolve()

async function createDefault() {
  const members = await $api.listHeight()
  if (!isDone(members) || members.data.length) return members
  const created = await $api.updateHeight(DEFAULT_MEMBER)
  return isDone(created) ? $api.listHeight() : { ...created, data: [] }
}

/**
 * A user without members gets the default one. If this is called twice at the same time, the second call waits, so that only one
 * is created.
 */
export async function loadMembers() {
  const members = await $api.listHeight()
  if (!isDone(members) || members.data.length) return members
  const created = creation.then(createDefault)
  creation = created
  return created
}

/** The days of a member, in that member's unit, with the oldest first. These are all days, or those that `when` selects. */
export async function loadDays(member: Member, when: object = {}) {
  const unit = unitOf(member)
  const reply = await $api.listWeight({ userId: member.userId, personId: member.id, unit, unit1: unit, ...when })
  return { ...reply, data: isDone(reply) ? dayEntries(reply.data) : [] }
}

/** The current member with all days. They are loaded together, so that no name is ever shown above another member's values. */
export async function loadHistory() {
  const members = await loadMembers()
  const member = isDone(members) && currentMember(members.data)
  if (!member) return { ...members, data: undefined }
  const days = await loadDays(member)
  return { ...days, data: { member, days: days.data } }
}

/** Makes this member the current one. Returns whether that has worked. */
export async function switchTo({ id, userId }: Member) {
  showLoading('切换中...', true)
  const reply = await $api.setHeightDefault({ id, userId })
  hideLoading()
  if (!isDone(reply)) toast('切换失败')
  return isDone(reply)
}
