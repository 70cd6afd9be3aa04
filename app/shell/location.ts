import { modal } from './dialogs'
import { toast } from './notice'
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

/** Where the phone is (WGS-84). Undefined when it can't or mustn't say; the user then knows why. */
export async function currentPosition({ failed = '暂时无法获取位置', denied = '没有定位权限' } = {}): Promise<Position | undefined> {
  // Browsers tell it over https and on localhost only.
  const position = navigator.geolocation && isSecureContext ? await read() : undefined
  if (position && position !== 'denied') return position
  if (position !== 'denied') toast(failed)
  else if (system.platform !== 'android') toast(denied)
  // Refused for good: the phone won't ask again.
  else if (await modal({ text: '定位权限已被拒绝，请在设置中开启', confirm: '去设置' })) location.href = 'app-settings:'
}
