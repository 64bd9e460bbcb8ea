/*
 * Runs the decisions about an update through tables of cases: whether it may be downloaded in the
 * background, how it reaches the user, and which addresses are pages or usable links.
 */
import { expect, it } from 'vitest'
import type { UpdateInfo } from '../clientConfig'
import { DEFAULT_CLIENT_IDENTITY } from '../clientIdentity'
import { autoDownloadMode } from './autoDownload'
import { directUpdateLink, isFileHostPageUrl, resolveUpdateAction } from './updateAction'

/**
 * This offer passes each check, so a row below shows the effect of the one field it changes.
 * Capital letters in the hash are accepted.
 */
const offered: UpdateInfo = {
  status: 'optional',
  mode: 'download',
  url: 'https://example.org/app.apk',
  sha256: 'A'.repeat(64),
  auto_download: 'any',
}

// The stricter side wins: "any" from the server and "wifi" from the user give "wifi". An unknown
// word such as "always" has index -1, which ends as "none".
it.each<[UpdateInfo, 'wifi' | 'off', string]>([
  [{}, 'wifi', 'wifi'],
  [{}, 'off', 'none'],
  [{ auto_download: 'none' }, 'wifi', 'none'],
  [{ auto_download: 'always' }, 'wifi', 'none'],
  [{ sha256: 'A'.repeat(63) }, 'wifi', 'none'],
  [{ url: 'http://example.org/app.apk' }, 'wifi', 'none'],
  [{ status: 'none' }, 'wifi', 'none'],
])('downloads an update with %j for a user who prefers "%s": %s', (changes, userPref, mode) => {
  const identity = { ...DEFAULT_CLIENT_IDENTITY, platform: 'android', channel: 'direct' }
  const update = { ...offered, ...changes }
  expect(autoDownloadMode({ update, identity, apkAvailable: true, userPref })).toBe(mode)
})

it.each<[UpdateInfo | null, string, string]>([
  [offered, 'inapp', 'link'],
  [{ ...offered, mode: 'store' }, 'store', 'store'],
  [{ ...offered, mode: 'page' }, 'link', 'link'],
  [{ ...offered, url: '' }, 'none', 'none'],
  [null, 'none', 'none'],
])('brings %j to the user as "%s", without an installer as "%s"', (update, with_, without) => {
  expect(resolveUpdateAction(update, true)).toBe(with_)
  expect(resolveUpdateAction(update, false)).toBe(without)
})

it('tells a page that shares a package from the package', () => {
  const addresses = [
    'https://share.example/x',
    'http://my.share.example/x.zip',
    'https://share.example/x.APK',
    'https://notshare.example/x',
    'share.example/x',
  ]
  const pages = addresses.filter((address) => isFileHostPageUrl(address, 'share.example'))
  // A subdomain belongs to the host, but "notshare.example" doesn't, since the match starts at a
  // dot. The ending .APK marks the package itself, and an address without a scheme can't be
  // parsed.
  expect(pages).toEqual(addresses.slice(0, 2))
  expect(isFileHostPageUrl('https://share.example/x', '')).toBe(false)
})

// The answer must name the address it was asked about. In the fourth row "example.org" is only a
// user name before the real host, so the link is refused.
it.each([
  [{ source: offered.url, url: 'https://files.example/1' }, 'https://files.example/1'],
  [{ source: 'https://other.example', url: 'https://files.example/1' }, null],
  [{ source: offered.url, url: 'http://files.example/1' }, null],
  [{ source: offered.url, url: 'https://example.org@files.example/1' }, null],
  [null, null],
])('takes from the answer %j the link %s', (data, link) => {
  expect(directUpdateLink(data, offered)).toBe(link)
})
