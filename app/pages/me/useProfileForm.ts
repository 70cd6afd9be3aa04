import type { Profile } from '@model/account'
import { reactive } from 'vue'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

type Fields = Pick<Profile, 'name' | 'birth' | 'sex' | 'job' | 'info'>

/**
 * The fields of the profile that the user edits. The profile is loaded anew whenever the screen comes to
 * the front: what he has typed stays, the rest follows the server.
 */
export function useProfileForm() {
  const form = reactive<Fields>({ name: '', birth: '', sex: 0, job: 0, info: '' })
  const names = Object.keys(form) as (keyof Fields)[]
  let stored: Fields = { ...form }

  const isEdited = (name: keyof Fields) => form[name] !== stored[name]

  function take(profile: Profile) {
    for (const name of names) if (!isEdited(name)) Object.assign(form, { [name]: profile[name] })
    stored = profile
  }

  /** Sends what was edited here: another device may have changed the rest. */
  async function save(id: number) {
    const fields = Object.fromEntries(names.filter(isEdited).map((name) => [name, form[name]]))
    const reply = await $api.updateUser({ id, ...fields })
    if (isDone(reply)) stored = { ...stored, ...fields }
    return reply
  }

  return { form, take, isChanged: () => names.some(isEdited), save }
}
