/** By which way a page becomes an application of its own; inside another application there is none. */
export type InstallPlatform = 'inapp' | 'ios' | 'other'

const IN_APP_BROWSERS = /MicroMessenger|QQ\/|QQBrowser|DingTalk|Weibo/i
const IOS_DEVICES = /iPhone|iPad|iPod/

declare global {
  interface Navigator {
    /** The page was opened from the home screen of an iPhone or iPad. */
    readonly standalone?: boolean
  }
}

export function installPlatform(): InstallPlatform {
  const { userAgent = '', maxTouchPoints = 0 } = globalThis.navigator ?? {}
  if (IN_APP_BROWSERS.test(userAgent)) return 'inapp'
  const isTablet = userAgent.includes('Macintosh') && maxTouchPoints > 1
  return isTablet || IOS_DEVICES.test(userAgent) ? 'ios' : 'other'
}

/** Whether the page already runs as an application of its own. */
export function isStandaloneDisplay(): boolean {
  if (typeof window === 'undefined') return false
  return (
    window.navigator.standalone === true || window.matchMedia('(display-mode: standalone)').matches
  )
}
