import { type Notice, noticeRead as readRecord, serviceNotice } from '../../model/service'
import { type Reading, onUsersClock } from '../call'
import { ownedKind, sharedKind } from '../ownedKind'
import { sql } from '../store'

export const noticeRead = ownedKind(readRecord, { unique: ['noticeId'] })

const readBy = async (call: Reading) => new Set((await noticeRead.rows(call)).map((row) => row.noticeId))

export default sharedKind(serviceNotice, {
  hidden: true,
  order: sql`"createTime" DESC, "id" DESC`,
  async view(notices, call) {
    const read = await readBy(call)
    return notices.map((notice) => ({
      ...notice,
      createTime: onUsersClock(call, notice.createTime),
      readUser: read.has(notice.id) ? call.user : null,
    }))
  },
  handlers: {
    // A notice counts as read once it has been opened.
    async appDetail(call, kind) {
      const notice = kind.read(call, call.id)
      call.writeIfRoom((call) => noticeRead.save(call, { noticeId: notice.id }))
      return (await kind.answer<Notice>(call, [notice]))[0]!
    },
    async getAppUnRead(call, kind) {
      const read = await readBy(call)
      return (await kind.rows(call)).filter((notice) => !read.has(notice.id)).length
    },
  },
})
