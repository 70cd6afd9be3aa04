import { ask } from '@/shell/dialogs'
import { stack } from '@/shell/router'
import { storage } from '@/shell/storage'
import { system } from '@/shell/system'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { compareVersion } from '@/utils/version'

const NOTES = '当前版本不是最新!点击确定更新版本!'
let offered = false
/** Whether the user has opened a screen in the meantime. The question then waits until the home grid is shown again. */
const isLeft = () => stack.value.length > 0

/** Offers the newest version if this one is older, until the user declines. */
export async function checkForUpdate(userId: number) {
  const type = system.platform === 'ios' || system.platform === 'browser' ? 11 : 1
  const [versions, common] = await Promise.all([$api.listHabitIcon({ type }), $api.commonInfo({ userId })])
  const newest = isDone(versions) ? versions.data[0]?.name : undefined
  if (!newest || compareVersion(system.version, newest) !== -1 || storage.getSync('modeltips')?.updatetips) return
  const info = isDone(common) ? common.data[0] : undefined
  const { default: dialog } = await import('./UpdateDialog.vue')
  if (offered || isLeft()) return
  offered = true
  const update = await ask<boolean>(dialog, { notes: info?.info6 || NOTES }, isLeft)
  offered = false
  if (isLeft()) return
  if (!update) return storage.setSync('modeltips', { updatetips: 1 })
  const { updateApp } = await import('@/utils/appUpdate')
  await updateApp(info?.info1 ?? '', info?.sha256 ?? '')
}
