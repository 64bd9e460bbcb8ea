/*
 * Opens the setup guide from disk and plays the app around it. Talk goes both ways: the tests send
 * news and steps back through `SetupGuide`, and a fake `SetupBridge` in the page writes down what
 * the guide reports. Reading that record also empties it, so each check sees just the calls since
 * the last one, and the order of the reads matters.
 */
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { root } from '../scripts/root.mjs'
import { openPage } from './support/app'

/** The assistant app opens the guide from a folder, without a server. */
const GUIDE = pathToFileURL(join(root, 'public/setup-guide/index.html')).href

/** Plays the app's part; what the guide tells it is kept, as "call argument". */
async function openGuide(firstUpdate: object): Promise<Page> {
  const page = await openPage({ path: 'about:blank', size: 'phone' })
  // An init script runs ahead of the page's own scripts on the next navigation, so the bridge is
  // there when the guide first looks for it. That is why the page opens blank and goes to the
  // guide afterwards.
  await page.addInitScript(() => {
    const told: string[] = []
    // Leaves out a missing argument: ready() is kept as "ready", progress('shizuku/1') as
    // "progress shizuku/1".
    const tell = (call: string) => (argument?: string) =>
      told.push([call, argument].filter(Boolean).join(' '))
    const bridge = { ready: tell('ready'), progress: tell('progress'), action: tell('action') }
    Object.assign(window, { told, SetupBridge: bridge })
  })
  await page.goto(GUIDE)
  await update(page, firstUpdate)
  return page
}

const call = <T>(page: Page, script: string) => page.evaluate<T>(script)
/**
 * JSON is also a valid JavaScript literal, so the news can be put straight into the script, quotes
 * and all.
 */
const update = (page: Page, news: object) =>
  call(page, `SetupGuide.update(${JSON.stringify(news)})`)
const back = (page: Page) => call<boolean>(page, 'SetupGuide.back()')
const told = (page: Page) => call<string[]>(page, 'told.splice(0)')
const title = (page: Page) => page.locator('h1').textContent()

it('opens where the app asks for, and walks and goes back through its flows', async () => {
  const page = await openGuide({ connection: 'disabled', route: 'shizuku/2' })
  expect(await title(page)).toBe('完成配对，再点“启动”')
  expect(await told(page)).toEqual(['ready'])

  // The awaits run from left to right, so these are three steps in turn: from shizuku/2 to 1, to
  // 0, to the start. The fourth call finds nothing to go back to, returns false and reports no
  // progress.
  expect([await back(page), await back(page), await back(page)]).toEqual([true, true, true])
  expect(await title(page)).toBe('先把辅助服务开起来')
  expect(await back(page)).toBe(false)
  expect(await told(page)).toEqual(['progress shizuku/1', 'progress shizuku/0', 'progress start'])

  await page.getByText('跟着图文手动开启').tap()
  await page.getByText('返回检查').tap()
  expect(await title(page)).toBe('服务还没有开启')
  await page.getByText('重新检查连接').tap()
  expect(await told(page)).toEqual([
    'progress manual/0',
    'progress manual/3',
    'progress check',
    'action check',
  ])
})

// A step that the flow doesn't have opens the start page and reports nothing. Coming back from the
// accessibility settings outweighs the route and leads to the check.
it.each([
  { news: { route: 'manual/4' }, opens: '先把辅助服务开起来', tells: [] },
  { news: { route: 'manual/-1' }, opens: '先把辅助服务开起来', tells: [] },
  {
    news: { route: 'shizuku/2', returnedFrom: 'accessibility' },
    opens: '服务还没有开启',
    tells: ['progress check'],
  },
])('starts with $news', async ({ news, opens, tells }) => {
  const page = await openGuide(news)
  expect(await title(page)).toBe(opens)
  expect(await told(page)).toEqual(['ready', ...tells])
})

it('leaves the page as it was when the connection changes', async () => {
  const page = await openGuide({ connection: 'disabled', route: 'missing' })
  await page.getByText('应用信息没有右上角').tap()
  await page.getByText('重新打开本应用信息').focus()
  const placeOf = () => page.evaluate(() => [scrollY, document.activeElement?.textContent])
  // Comes after the focus, because focusing may itself scroll the page.
  await page.evaluate(() => scrollTo(0, 15))
  expect(await placeOf()).toEqual([15, '重新打开本应用信息'])
  await update(page, { connection: 'connected' })

  expect(await page.locator('details[open]').count()).toBe(2)
  expect(await placeOf()).toEqual([15, '重新打开本应用信息'])
})

it('turns the automatic restore on only when the app says so, and shows its words as text', async () => {
  const page = await openGuide({ route: 'shizuku/3', installed: true, ready: true })
  const restore = page.getByRole('switch')
  await restore.tap()
  expect(await told(page)).toEqual(['ready', 'action shizuku_enable'])
  // The tap only asks the app. The switch may not move until an update brings `enabled`.
  expect(await restore.isChecked()).toBe(false)

  await update(page, { enabled: true, ready: false, shizukuStatus: '<b>已开启</b>' })
  expect(await restore.isChecked()).toBe(true)
  // Had the words been read as HTML, the tags would be missing from textContent.
  expect(await page.locator('#shizuku-status').textContent()).toBe('<b>已开启</b>')
  await restore.tap()
  expect(await told(page)).toEqual(['action shizuku_disable'])

  await update(page, { shizukuStatus: '<i>正在关闭</i>' })
  expect(await page.locator('#shizuku-status').textContent()).toBe('<i>正在关闭</i>')
})
