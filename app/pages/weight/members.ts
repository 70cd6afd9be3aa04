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

/** A user without members gets the default one. Loads that overlap take turns at that, so that he gets only one. */
export async function loadMembers() {
  const members = await $api.listHeight()
  if (!isDone(members) || members.data.length) return members
  const created = creation.then(createDefault)
  creation = created
  return created
}

/** A member's days in his unit, oldest first: all, or those that `when` names. */
export async function loadDays(member: Member, when: object = {}) {
  const unit = unitOf(member)
  const reply = await $api.listWeight({ userId: member.userId, personId: member.id, unit, unit1: unit, ...when })
  return { ...reply, data: isDone(reply) ? dayEntries(reply.data) : [] }
}

/** The current member and all his days. They arrive as one, so that his name never stands over another's values. */
export async function loadHistory() {
  const members = await loadMembers()
  const member = isDone(members) && currentMember(members.data)
  if (!member) return { ...members, data: undefined }
  const days = await loadDays(member)
  return { ...days, data: { member, days: days.data } }
}

/** Answers whether he is the current member now. */
export async function switchTo({ id, userId }: Member) {
  showLoading('切换中...', true)
  const reply = await $api.setHeightDefault({ id, userId })
  hideLoading()
  if (!isDone(reply)) toast('切换失败')
  return isDone(reply)
}
