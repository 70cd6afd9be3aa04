import { Refusal } from '../../model/refusal'
import { userSuggest } from '../../model/service'
import { onUsersClock } from '../call'
import { ownedKind } from '../ownedKind'
import { isOwnFile } from '../uploads'
import serviceUser from '../account/serviceUser'

export default ownedKind(userSuggest, {
  view(reports, call) {
    const { name, avatar } = serviceUser.read(call, call.user)
    return reports.map((report) => ({
      ...report,
      ...(report.reply && { updateTime: onUsersClock(call, report.updateTime) }),
      userName: name,
      userAvatar: avatar,
    }))
  },
  handlers: {
    // A report can't be changed. Only the operators write its status and the reply.
    appUpdate(call, kind) {
      const { issue, contact, images } = call.input
      if (!String(issue ?? '').trim()) throw new Refusal('请输入问题描述')
      if (
        images &&
        !String(images)
          .split(',')
          .every((path) => isOwnFile(call.store, call.user, path))
      )
        throw new Refusal('图片不存在')
      return kind.insert(call, { issue, contact, images })
    },
  },
})
