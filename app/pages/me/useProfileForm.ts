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

  /** Sends what was edited here: another device may have changed the rest. */
  async function send(id: number, also: Partial<Fields> = {}) {
    const fields = { ...also, ...Object.fromEntries(names.filter(isEdited).map((name) => [name, form[name]])) }
    const reply = await $api.updateUser({ id, ...fields })
    if (isDone(reply)) stored = { ...stored, ...fields }
    return reply
  }

  return {
    form,
    take,
    isChanged: () => names.some(isEdited),
    /** Who presses the button has also seen the day on which an empty birthday stands. */
    save: (id: number) => send(id, hasBirth ? {} : { birth: form.birth }),
    saveOnLeaving: (id: number) => send(id),
  }
}
