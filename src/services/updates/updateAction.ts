import { isJsonObject } from '@/core/records/jsonValue'
import { siteLinks } from '@/locales/siteLinks'
import type { UpdateInfo } from '../clientConfig'

/** How an update is brought to the user: installed from here, or opened elsewhere. */
export type UpdateAction = 'none' | 'inapp' | 'store' | 'link'

interface Shell {
  desktop?: boolean
}

export function resolveUpdateAction(
  update: UpdateInfo | null,
  installerAvailable: boolean,
  { desktop = false }: Shell = {},
): UpdateAction {
  if (desktop) return update ? 'link' : 'none'
  if (!update?.url) return 'none'
  if (update.mode === 'download') return installerAvailable ? 'inapp' : 'link'
  return update.mode === 'store' ? 'store' : 'link'
}

export function updateLinkUrl(
  update: UpdateInfo | null,
  { desktop = false, siteOrigin = '' }: Shell & { siteOrigin?: string } = {},
): string | null {
  if (!desktop) return update?.url || null
  return update?.download_url || update?.url || `${siteOrigin.replace(/\/+$/, '')}/desktop/`
}

export function isSha256Hex(text: unknown): boolean {
  return typeof text === 'string' && /^[\da-f]{64}$/i.test(text.trim())
}

/** Only what came untouched and can be proved to be the publisher's package is ever installed from here. */
export function isInstallable({ url = '', sha256 }: UpdateInfo): boolean {
  return /^https:\/\//i.test(url) && isSha256Hex(sha256)
}

/** Whether the address shows a package on a page of the sharing service, instead of being the package. */
export function isFileHostPageUrl(url: string, host = siteLinks.packagePages): boolean {
  const address = parseAddress(url)
  if (!host || !address || !/^https?:$/.test(address.protocol)) return false
  const isOfHost = `.${address.hostname}`.endsWith(`.${host}`)
  return isOfHost && !address.pathname.toLowerCase().endsWith('.apk')
}

/** The package behind such a page, from the server's answer about the update. */
export function directUpdateLink(data: unknown, update: UpdateInfo): string | null {
  if (!isJsonObject(data) || data.source !== update.url) return null
  const { url } = data
  if (typeof url !== 'string') return null
  const address = parseAddress(url)
  return address?.protocol === 'https:' && !address.username ? url : null
}

function parseAddress(text: string): URL | null {
  try {
    return new URL(text)
  } catch {
    return null
  }
}
