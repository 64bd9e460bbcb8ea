// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { siteLinks } from '@/locales/siteLinks'
import { DEFAULT_CLIENT_IDENTITY } from '@/services/clientIdentity'
import { platform } from '@/services/platform'
import { serve } from '../../tests/support/serve'
import { useAppUpdateStore } from './appUpdate'
import { useClientConfigStore } from './clientConfig'

const update = {
  status: 'optional',
  mode: 'download',
  url: 'https://example.org/app.apk',
  sha256: 'A'.repeat(64),
  auto_download: 'wifi',
  latest_build: 120,
} as const
const page = { ...update, url: 'https://share.example/app' }

const installer = {
  ...platform.appInstaller,
  isAvailable: () => true,
  // In "wifi" mode only a clear false lets the automatic download begin; null wouldn't do.
  isMetered: async () => false,
  download: vi.fn(platform.appInstaller.download),
}

beforeEach(() => {
  localStorage.clear()
  // The new Pinia must be active before the first store is used. It also gives each case its own
  // running downloads and failure counts.
  setActivePinia(createPinia())
  useClientConfigStore().appInfo = {
    ...DEFAULT_CLIENT_IDENTITY,
    platform: 'android',
    channel: 'direct',
  }
  platform.appInstaller = installer
  // The reset drops the calls and answers of the case before, so the usual answer has to be set
  // again.
  installer.download.mockReset().mockResolvedValue({ path: '/app.apk' })
  // isFileHostPageUrl reads its default host at each call, so a change here takes effect at once.
  siteLinks.packagePages = 'share.example'
  serve(() => ({}))
})
afterEach(() => {
  siteLinks.packagePages = ''
  vi.unstubAllGlobals()
})

it('downloads a package once for all who ask', async () => {
  const store = useAppUpdateStore()
  // The second caller passes a copy: downloads are matched by their hash, not by the object.
  const downloads = [store.downloadApk(update), store.downloadApk({ ...update })]
  expect(store.apk).toMatchObject({ status: 'downloading', build: 120 })
  expect(await Promise.all(downloads)).toEqual([{ path: '/app.apk' }, { path: '/app.apk' }])
  expect(installer.download).toHaveBeenCalledTimes(1)
  expect(store.apk).toMatchObject({ status: 'ready', path: '/app.apk' })
})

it('has the package of a new version ready as soon as the server tells of it', async () => {
  const store = useAppUpdateStore()
  store.start()
  // The store watches fetchedAt, so raising it stands for an answer that has just arrived.
  Object.assign(useClientConfigStore(), { fresh: { update }, fetchedAt: 1 })
  await vi.waitFor(() => expect(store.apk.status).toBe('ready'))
})

it('gives a package up after two failures, until the user asks for it', async () => {
  installer.download.mockRejectedValue(new Error('broken line'))
  const store = useAppUpdateStore()
  useClientConfigStore().fresh = { update }
  // start() isn't called here, so setting the preference is what triggers each check. The third
  // round finds two failures and leaves the package alone.
  for (let attempt = 0; attempt < 3; attempt++) {
    store.setAutoDownloadPref('wifi')
    // Lets the rejected download settle, so that its failure is counted before the next round.
    await new Promise((resolve) => setTimeout(resolve))
  }
  expect(installer.download).toHaveBeenCalledTimes(2)
  // A direct request doesn't look at the failure count and reaches the installer again.
  await expect(store.downloadApk(update)).rejects.toThrow('broken line')
})

it('leaves a package that stands behind a page to the user when its link fails', async () => {
  const store = useAppUpdateStore()
  await expect(store.downloadApk(page)).rejects.toMatchObject({ code: 'download_page' })
  expect(await store.downloadApk(page, { page: true })).toEqual({ path: '/app.apk' })
  // Exactly one call: the first request ended before the installer, because nobody had allowed the
  // page to be opened.
  expect(installer.download.mock.calls).toMatchObject([[{ url: page.url, page: true }]])
})

it('downloads nothing for a link that comes after the user has canceled', async () => {
  const data = { source: page.url, url: 'https://files.example/app.apk' }
  // This link is valid and would be downloaded if the user hadn't canceled while the request was
  // under way.
  serve(() => ({ body: { code: 0, msg: '', data } }))
  const store = useAppUpdateStore()
  const download = store.downloadApk(page, { page: true })
  store.cancelApk()
  await expect(download).rejects.toMatchObject({ code: 'cancelled' })
  expect(installer.download).not.toHaveBeenCalled()
})

it('finds an update when the server tells of one', async () => {
  const store = useAppUpdateStore()
  const config = useClientConfigStore()
  expect(await store.checkForUpdates()).toBe('failed')
  // Moving fetchedAt is what tells a successful check from a failed one; the result then depends
  // on what is in fresh.
  config.fetch = async () => {
    config.fetchedAt += 1
    return null
  }
  expect([await store.checkForUpdates(), store.request]).toEqual(['latest', null])
  config.fresh = { update }
  expect(await store.checkForUpdates()).toBe('available')
  expect(store.request?.kind).toBe('update')
})
