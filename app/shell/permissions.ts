import { modal } from './dialogs'
import { hasNativePart, plugin } from './plugins'
import { system } from './system'

/* An Android phone asks for a permission without saying what it is for, so the app explains it first. A browser asks in its own way. */

const REASONS = {
  CAMERA: ['相机', '用于拍摄照片，放进你的记录或设为头像'],
  WRITE_EXTERNAL_STORAGE: ['存储', '用于从相册选择图片，以及把图片保存到相册'],
  WRITE_CALENDAR: ['日历', '用于把提醒写入手机日历，到时间由系统提醒你'],
  READ_CONTACTS: ['通讯录', '用于把联系人备份到云端，以及从云端恢复'],
} as const
type Permission = keyof typeof REASONS

/** Undefined if the phone doesn't tell. */
async function askPhone(permission: Permission) {
  try {
    return await plugin('Permissions')?.has(`android.permission.${permission}`)
  } catch {
    return undefined
  }
}

const explained = new Set<Permission>()
let isAsking = false

/**
 * Whether the user wants to continue to a step that needs the permission. The reason is shown until the permission is granted, or
 * only once if that can't be known. The second tap of a double tap returns false.
 */
export async function goesOnTo(permission: Permission, isHeld = askPhone): Promise<boolean> {
  if (system.platform !== 'android' || !hasNativePart()) return true
  if (isAsking) return false
  isAsking = true
  const [name, reason] = REASONS[permission]
  const goesOn =
    ((await isHeld(permission)) ?? explained.has(permission)) ||
    (await modal({ title: `${name}权限说明`, text: `${reason}。接下来请在系统弹窗中选择“允许”。`, confirm: '继续' }))
  if (goesOn) explained.add(permission)
  isAsking = false
  return goesOn
}

/** Offers to open the app's page in the phone's settings. Only the installed app has one, not the browser. */
export async function offerSettings(question: { title?: string; text: string }) {
  if (await modal({ ...question, confirm: '去设置' })) location.href = 'app-settings:'
}
