import { version } from '../../package.json'

const platforms = ['ios', 'android', 'mac', 'browser'] as const
export type Platform = (typeof platforms)[number]

function detect(): Platform {
  // A start parameter (?platform=ios) chooses one for the whole visit, so that every road can be tried.
  const asked = new URLSearchParams(location.search).get('platform') ?? sessionStorage.getItem('platform')
  const chosen = platforms.find((platform) => platform === asked)
  if (chosen) {
    sessionStorage.setItem('platform', chosen)
    return chosen
  }
  const { userAgent, maxTouchPoints } = navigator
  if (/android/i.test(userAgent)) return 'android'
  // An iPad calls itself a Mac, but is touched.
  if (/iphone|ipad|ipod/i.test(userAgent) || (/macintosh/i.test(userAgent) && maxTouchPoints > 1)) return 'ios'
  return /macintosh/i.test(userAgent) ? 'mac' : 'browser'
}

export const system = {
  platform: detect(),
  version,
}
