import { type Notice, noticeRead as readRecord, serviceNotice } from '../../model/service'
import { onUsersClock } from '../call'
import { ownedKind, sharedKind } from '../ownedKind'
import { sql } from '../store'

export const noticeRead = ownedKind(readRecord, { unique: ['noticeId'] })

export default sharedKind(serviceNotice, {
  hidden: true,
  order: sql`"createTime" DESC, "id" DESC`,
  view(notices, call) {
    const read = new Set(noticeRead.rows(call).map((row) => row.noticeId))
    return notices.map((notice) => ({
      ...notice,
      createTime: onUsersClock(call, notice.createTime),
      readUser: read.has(notice.id) ? call.user : null,
    }))
  },
  awaited: {
    // Whoever opens a notice has read it.
    async appDetail(call, kind) {
      const notice = kind.read(call, call.id)
      call.store.note(() => noticeRead.save(call, { noticeId: notice.id }))
      return kind.answer(call, [notice])[0] as Notice
    },
  },
  ends: {
    getAppUnRead(call, kind) {
      const read = new Set(noticeRead.rows(call).map((row) => row.noticeId))
      return kind.rows(call).filter((notice) => !read.has(notice.id)).length
    },
  },
})
