import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { type Browser, type BrowserContextOptions, type Page, chromium } from 'playwright-core'
import { afterAll, afterEach, expect, inject } from 'vitest'
import { chromiumPath } from '../../scripts/chromium.mjs'

export const SIZES = {
  phone: { width: 390, height: 844 },
  tablet: { width: 768, height: 1024 },
  desktop: { width: 1440, height: 900 },
}

export interface PageOptions {
  /** What stands after the application's origin, for example "/#/settings". */
  path?: string
  size?: keyof typeof SIZES
  locale?: 'zh-CN' | 'zh-TW' | 'en-US' | 'vi-VN'
  /** What greets a new visitor comes up. */
  newcomer?: boolean
  /** The test provokes uncaught errors and looks at them itself. */
  expectErrors?: boolean
  context?: BrowserContextOptions
}

let browser: Browser | undefined
const problems: string[] = []

/** Marks of a visitor who has been shown around. */
export const GREETED = { tourSeen: true, drawerUsed: true }

/**
 * Opens the application with an empty browser, as somebody who has been shown around. A test fails when its pages threw
 * an error that nobody caught, or did what the content security policy forbids.
 */
export async function openPage(options: PageOptions = {}): Promise<Page> {
  const { path = '/', size = 'desktop', locale = 'en-US', expectErrors = false } = options
  browser ??= await chromium.launch({ executablePath: chromiumPath() })
  const context = await browser.newContext({
    baseURL: inject('appUrl'),
    viewport: SIZES[size],
    hasTouch: size !== 'desktop',
    locale,
    // It would fetch the whole application in every test.
    serviceWorkers: 'block',
    ...options.context,
  })
  context.setDefaultTimeout(60_000)
  if (!options.newcomer) await context.addInitScript(storeMarks, GREETED)
  const page = await context.newPage()
  if (!expectErrors) collectProblems(page)
  await page.goto(path)
  return page
}

/** Runs in the page before the application. */
function storeMarks(marks: typeof GREETED) {
  try {
    const settings = JSON.parse(localStorage.getItem('pikafish_settings') ?? '{}')
    settings.ui_settings = { ...marks, ...settings.ui_settings }
    localStorage.setItem('pikafish_settings', JSON.stringify(settings))
  } catch {
    // Some tests take the storage away or fill it with nonsense.
  }
}

/** Any other browser hides the tab that one leaves for another, and the tab keeps its game at that moment. */
export async function cover(page: Page) {
  if (page.isClosed()) return
  await page.evaluate(() => {
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
    Reflect.deleteProperty(document, 'visibilityState')
  })
}

/** A phone covers the page for another application, ends it there without a word, and loads it anew. */
export async function endCovered(page: Page) {
  await cover(page)
  await page.evaluate(() => {
    for (const type of ['visibilitychange', 'pagehide']) {
      window.addEventListener(type, (event) => event.stopImmediatePropagation(), true)
    }
  })
  await page.reload()
}

/** Keeps a picture of the page in the folder that SCREENSHOTS names; does nothing without it. */
export async function picture(page: Page, name: string) {
  const folder = process.env.SCREENSHOTS
  if (!folder) return
  mkdirSync(folder, { recursive: true })
  const { width } = page.viewportSize() ?? SIZES.desktop
  const language = await page.evaluate(() => document.documentElement.lang)
  await page.screenshot({ path: join(folder, `${name}-${language}-${width}.png`) })
}

/** Holds the page's own time, which `page.clock.install` has taken over. */
export async function holdTime(page: Page) {
  // It can only be told to stand still in the future, and a busy machine is late with that.
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 5000)
}

function collectProblems(page: Page) {
  page.on('pageerror', (error) => problems.push(error.stack ?? error.message))
  page.on('console', (message) => {
    const text = message.text()
    // What a component throws ends in the console.
    const isThrown = message.type() === 'error' && /^(?:Uncaught )?\w*Error\b/.test(text)
    if (isThrown || text.includes('Content Security Policy')) problems.push(text)
  })
}

afterEach(async () => {
  const found = problems.splice(0)
  for (const context of browser?.contexts() ?? []) {
    // A page may still be loading through a test's own route; nobody waits for that any more.
    for (const page of context.pages()) await page.unrouteAll({ behavior: 'ignoreErrors' })
    await context.close()
  }
  expect(found).toEqual([])
})

afterAll(async () => {
  await browser?.close()
  browser = undefined
})
