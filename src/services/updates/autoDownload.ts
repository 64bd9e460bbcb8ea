import type { UpdateInfo } from '../clientConfig'
import type { ClientIdentity } from '../clientIdentity'
import { isInstallable } from './updateAction'

export type AutoDownloadPref = 'wifi' | 'off'

/** From the least to the most that a download in the background may use. */
const MODES = ['none', 'wifi', 'any'] as const
type AutoDownloadMode = (typeof MODES)[number]

interface Installation {
  update: UpdateInfo | null | undefined
  identity: ClientIdentity
  apkAvailable: boolean
  userPref: AutoDownloadPref
}

export function normalizeAutoDownloadPref(value: unknown): AutoDownloadPref {
  return value === 'off' ? 'off' : 'wifi'
}

/** Whether this installation gets its packages from the publisher itself. */
export function takesPackages({ platform, channel }: ClientIdentity): boolean {
  return platform === 'android' && channel === 'direct'
}

/** What server and user both allow for a package that can be installed. */
export function autoDownloadMode({
  update,
  identity,
  apkAvailable,
  userPref,
}: Installation): AutoDownloadMode {
  if (!apkAvailable || !takesPackages(identity)) return 'none'
  if (update?.mode !== 'download' || !isInstallable(update)) return 'none'
  if (update.status !== 'optional' && update.status !== 'required') return 'none'
  const allowed = MODES.findIndex((mode) => mode === update.auto_download)
  const wished = MODES.indexOf(userPref === 'off' ? 'none' : 'wifi')
  return MODES[Math.min(allowed, wished)] ?? 'none'
}

/** `metered` is null where nobody knows what the connection costs. */
export function shouldAutoDownloadNow(mode: AutoDownloadMode, metered: boolean | null): boolean {
  return mode === 'any' || (mode === 'wifi' && metered === false)
}
