export type DeviceTier = 'ios' | 'android' | 'default'

let known: DeviceTier | null = null

/** The kind of device, by how much memory its browser gives a page. */
export function deviceTier(): DeviceTier {
  known ??= detectTier()
  return known
}

function detectTier(): DeviceTier {
  try {
    return tierOf(navigator.userAgent, navigator.platform, navigator.maxTouchPoints)
  } catch {
    return 'default'
  }
}

export function tierOf(userAgent = '', platform = '', touchPoints = 0): DeviceTier {
  if (/iphone|ipad|ipod/i.test(`${userAgent} ${platform}`)) return 'ios'
  if (/android|harmonyos|openharmony/i.test(userAgent)) return 'android'
  if (/android|linux armv|linux aarch64/i.test(platform)) return 'android'
  // Tablets of that maker present themselves as its desktop machines, which have no touch screen.
  const isMac = /mac/i.test(platform) || /macintosh/i.test(userAgent)
  return isMac && touchPoints > 1 ? 'ios' : 'default'
}
