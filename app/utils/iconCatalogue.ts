import type { Kinds } from '@model/kinds'
import { computed, ref } from 'vue'
import { type IconGroup, iconColorTables } from '@/common/iconColorTables'
import { isOutOfReach, whenReconnected } from '@/shell/connection'
import { $api } from './api'
import { pictureUrl } from './pictureUrl'
import { isDone } from './requset'

export type Icon = Kinds['icon']

const icons = ref<Icon[]>([])
let asked: Promise<void> | undefined
const failure = computed(() => (!icons.value.length && isOutOfReach.value ? '网络请求失败' : ''))

/** Sets that don't appear in any group of a picker. */
const sets = { moods: 6, mealMoods: 6666, drinks: 8008 }
const ALL = [...iconColorTables.iconCategoryAsset.map((group) => group.ids), ...Object.values(sets)].join(',')

/** The server's pictures, which are requested once while the app runs. What this returns is filled in when the reply arrives. */
export function iconCatalogue() {
  asked ??= $api.listHabitIcon({ types: ALL }).then((reply) => {
    if (isDone(reply)) return void (icons.value = reply.data)
    asked = undefined
    const forget = whenReconnected(() => {
      forget()
      iconCatalogue()
    })
  })
  return {
    icons,
    loaded: asked,
    /** Why there is nothing to choose from. */
    failure,
    find: (id: number | string | null | undefined) => icons.value.find((icon) => icon.id === Number(id)),
    urlOf: (id: number | string | null | undefined) => pictureUrl(icons.value.find((icon) => icon.id === Number(id))?.url),
    inSet: (set: keyof typeof sets) => icons.value.filter((icon) => Number(icon.type) === sets[set]),
    inGroup: (group: IconGroup) => icons.value.filter((icon) => Number(icon.type) === group.ids),
  }
}
