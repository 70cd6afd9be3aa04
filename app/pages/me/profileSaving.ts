import { type Profile, serviceUser } from '@model/account'
import { toastDone } from '@/shell/notice'
import type { SelfSaving } from '@/use/selfSaving'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

export type ProfileText = Pick<Profile, 'name' | 'birth' | 'sex' | 'job' | 'info'>

/** The profile is also saved when its page closes. */
export const profileSaving: SelfSaving<ProfileText> = {
  kind: serviceUser,
  isOnly: true,
  async send(body) {
    const reply = await $api.updateUser(body)
    if (isDone(reply)) toastDone('保存成功')
    return reply
  },
  unsent: '资料未保存，连上网络后会自动保存',
}
