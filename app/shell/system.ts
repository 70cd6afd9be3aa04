import { version } from '../../package.json'

const platforms = ['ios', 'android', 'mac', 'browser'] as const
export type Platform = (typeof platforms)[number]

function detect(): Platform {
  // The start parameter ?platform=ios sets the platform for the whole visit, so that each one can be tried.
  const asked = new URLSearchParams(location.search).get('platform') ?? sessionStorage.getItem('platform')
  const chosen = platforms.find((platform) => platform === asked)
  if (chosen) {
    sessionStorage.setItem('platform', chosen)
    return chosen
  }
  const { userAgent, maxTouchPoints } = navigator
  if (/android/i.test(userAgent)) return 'android'
  // An iPad reports that it is a Mac, but it has a touch screen.
  if (/iphone|ipad|ipod/i.test(userAgent) || (/macintosh/i.test(userAgent) && maxTouchPoints > 1)) return 'ios'
  return /macintosh/i.test(userAgent) ? 'mac' : 'browser'
}

export const system = {
  platform: detect(),
  version,
}
