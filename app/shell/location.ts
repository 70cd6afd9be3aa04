import { modal } from './dialogs'
import { toast } from './notice'
import { offerSettings } from './permissions'
import { hasNativePart } from './plugins'
import { system } from './system'

export interface Position {
  latitude: number
  longitude: number
}
const TIMEOUT = 15_000

const read = () =>
  new Promise<Position | 'denied' | undefined>((done) =>
    navigator.geolocation.getCurrentPosition(
      ({ coords: { latitude, longitude } }) => done({ latitude, longitude }),
      ({ code, PERMISSION_DENIED }) => done(code === PERMISSION_DENIED ? 'denied' : undefined),
      { timeout: TIMEOUT, enableHighAccuracy: true },
    ),
  )

/**
 * The phone's position (WGS-84). If it isn't available or not allowed, this returns undefined, and the user is told why and where
 * to allow it.
 */
export async function currentPosition({ failed = '暂时无法获取位置', denied = '没有定位权限' } = {}): Promise<Position | undefined> {
  // Browsers only tell the position over https and on localhost.
  const position = navigator.geolocation && isSecureContext ? await read() : undefined
  if (position && position !== 'denied') return position
  if (position !== 'denied') toast(failed)
  else if (!hasNativePart()) void modal({ title: denied, text: whereToAllow(), confirm: '知道了', cancel: '' })
  else if (system.platform !== 'android') toast(denied)
  // The user has refused for good, so the phone won't ask again.
  else await offerSettings({ text: '定位权限已被拒绝，请在设置中开启' })
}

/** Once the user has refused, the browser doesn't ask again, and a page can't open the browser's settings. */
function whereToAllow(): string {
  if (system.platform === 'ios') return '请打开手机的“设置”，在“隐私与安全性 › 定位服务 › Safari 浏览器网站”里允许，然后再试一次。'
  const isOnHomeScreen = system.platform === 'android' && matchMedia('(display-mode: standalone)').matches
  if (isOnHomeScreen) return '请长按桌面上的应用图标，打开“应用信息”，在“权限”里允许“位置信息”，然后再试一次。'
  return '请点浏览器地址栏左边的图标，在“权限”里允许“位置信息”，然后再试一次。'
}
