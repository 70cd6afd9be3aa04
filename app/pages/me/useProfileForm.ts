import type { Profile } from '@model/account'
import { reactive } from 'vue'
import { clock } from '@/shell/clock'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

type Fields = Pick<Profile, 'name' | 'birth' | 'sex' | 'job' | 'info'>

/**
 * The fields of the profile that the user edits. The profile is loaded anew whenever the screen comes to
 * the front: what he has typed stays, the rest follows the server.
 */
export function useProfileForm() {
  // Without a birthday the field stands on today.
  const today = clock.today()
  const form = reactive<Fields>({ name: '', birth: today, sex: 0, job: 0, info: '' })
  const names = Object.keys(form) as (keyof Fields)[]
  let stored: Fields = { ...form }
  let hasBirth = false

  const isEdited = (name: keyof Fields) => form[name] !== stored[name]

  function take(profile: Profile) {
    const next: Fields = { ...profile, birth: profile.birth || today }
    for (const name of names) if (!isEdited(name)) Object.assign(form, { [name]: next[name] })
    stored = next
    hasBirth = !!profile.birth
  }

  async function send(id: number, { birth, ...fields }: Fields) {
    const reply = await $api.updateUser({ id, ...fields, ...(birth && { birth }) })
    if (isDone(reply)) stored = { ...stored, ...fields, ...(birth && { birth }) }
    return reply
  }

  return {
    form,
    take,
    isChanged: () => names.some(isEdited),
    save: (id: number) => send(id, { ...form }),
    /** Keeps what the user has chosen: looking at the profile doesn't give him a birthday. */
    saveOnLeaving: (id: number) => send(id, { ...form, birth: hasBirth || isEdited('birth') ? form.birth : '' }),
  }
}
