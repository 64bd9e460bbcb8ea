// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import type { UpdateInfo } from '@/services/clientConfig'
import { platform } from '@/services/platform'
import { useUpdateRunner } from './useUpdateRunner'

/**
 * Fulfils everything the way through the installer asks for: the mode, https and a checksum of 64
 * characters. The cases below each break one of these.
 */
const update: UpdateInfo = {
  mode: 'download',
  url: 'https://example.org/app.apk',
  sha256: 'a'.repeat(64),
}
const installer = {
  ...platform.appInstaller,
  isAvailable: () => true,
  download: vi.fn(platform.appInstaller.download),
  install: vi.fn(platform.appInstaller.install),
}
const openExternal = vi.fn(async () => {})
/**
 * The runner tells failures apart by `code`, not by the message.
 */
const withCode = (code: string) => Object.assign(new Error(code), { code })

beforeEach(() => {
  setActivePinia(createPinia())
  // Changes the shared platform object, which the runner reads at each call.
  Object.assign(platform, { appInstaller: installer, openExternal })
  // Download and installation succeed unless a test says otherwise.
  installer.download.mockReset().mockResolvedValue({ path: '/app.apk' })
  installer.install.mockReset().mockResolvedValue()
  openExternal.mockClear()
})

/**
 * The runner registers a cleanup with `onScopeDispose`, which needs a scope around it.
 */
const newRunner = () => effectScope().run(useUpdateRunner) ?? expect.unreachable()

it.each<[string, UpdateInfo]>([
  ['a package without a checksum', { ...update, sha256: '' }],
  ['a package that comes over plain http', { ...update, url: 'http://example.org/app.apk' }],
  ['a page of a store', { ...update, mode: 'store' }],
])('leaves %s to the browser', async (_, given) => {
  expect(await newRunner().start(given)).toBe('opened')
  expect(installer.download).not.toHaveBeenCalled()
  expect(openExternal).toHaveBeenCalledWith(given.url)
})

// Each row holds the installer's code, the answer of `start`, the status left behind and how many
// links were opened.
it.each([
  ['network', 'failed', 'error', 0],
  ['cancelled', 'noop', 'idle', 0],
  ['unavailable', 'opened', 'idle', 1],
])('after the failure "%s" answers %s', async (code, outcome, status, opened) => {
  installer.download.mockRejectedValue(withCode(code))
  const runner = newRunner()
  expect(await runner.start(update)).toBe(outcome)
  expect(runner.status.value).toBe(status)
  expect(openExternal).toHaveBeenCalledTimes(opened)
})

it('says what the system asks of the user before it installs', async () => {
  // Rejects only once, so the second `start` below falls back to the success set up before each
  // test.
  installer.install.mockRejectedValueOnce(withCode('permission'))
  const runner = newRunner()
  expect(await runner.start(update)).toBe('failed')
  expect(runner.errorText.value).toContain('安装未知应用')
  expect(await runner.start(update)).toBe('installing')
  expect(installer.install).toHaveBeenLastCalledWith({ path: '/app.apk' })
})

it('installs nothing that was canceled, however late', async () => {
  let finish = () => {}
  // The download ends only when the test calls `finish`, which here is after the cancel.
  installer.download.mockReturnValue(new Promise((resolve) => (finish = () => resolve({}))))
  const runner = newRunner()
  const started = runner.start(update)
  // Without this wait the cancel would come before the download, which is the case of the next
  // test.
  await vi.waitFor(() => expect(installer.download).toHaveBeenCalled())
  runner.cancel()
  finish()
  expect(await started).toBe('noop')
  expect([runner.status.value, installer.install.mock.calls]).toEqual(['idle', []])
})

it('downloads nothing that was canceled before the download began', async () => {
  const runner = newRunner()
  const started = runner.start(update)
  // `start` has run only as far as its first wait, the one for the progress listener. The check
  // after it finds the run canceled, so the installer is never asked.
  runner.cancel()
  expect(await started).toBe('noop')
  expect(installer.download).not.toHaveBeenCalled()
})
