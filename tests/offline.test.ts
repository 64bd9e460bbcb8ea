/*
 * Checks what the service worker keeps for use without a network and how it brings in a new
 * release. Pages reach the server through a relay, which a test can stop, switch to the next
 * release or let lack a file. Tabs of one browser context share the worker and its caches, so what
 * one visit stored serves the tabs opened later. The test of failed screens does without the
 * relay: it aborts API calls and sends the browser's network events itself.
 */
import type { Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { GameRecord } from '@/core/records/gameRecord'
import { openPage } from './support/app'
import { boardDrawn, movesOf, openBoard, play, tool } from './support/boardPage'
import { newAccount } from './support/newAccount'
import { newBook } from './support/newBook'
import { newNotebook } from './support/newNotebook'
import { Relay } from './support/relay'
import { studyCard } from './support/studyCard'

/** The worker fetches some hundred files, and a busy machine takes its time for them. */
const PATIENCE = 240_000

/**
 * A fresh relay for each test, so that no release switch or log of requests carries over. The
 * first test stops it on its own, and afterEach then calls stop() a second time.
 */
let relay: Relay
beforeEach(async () => {
  relay = new Relay()
  await relay.start()
})
afterEach(() => relay.stop())

const isControlled = (page: Page) =>
  page.evaluate(() => navigator.serviceWorker.controller !== null)

async function visit(): Promise<Page> {
  // The page has to come from the relay's address, or stopping the relay would cut nothing off.
  const page = await openBoard({ context: { baseURL: relay.url, serviceWorkers: 'allow' } })
  // ready waits for an active worker. void drops the registration, which couldn't be handed out of
  // the page in a useful form.
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))
  // The worker doesn't take over a page that was loaded before it. This visit is still served by
  // the network.
  expect(await isControlled(page)).toBe(false)
  return page
}

/** How many of the pictures, sounds and engine files that the page has loaded aren't kept. */
const missingFiles = (page: Page) =>
  page.evaluate(async () => {
    const files = performance.getEntriesByType('resource').map(({ name }) => name)
    const needed = files.filter((name) => /\/(skins|engine)\//.test(name))
    const kept = await Promise.all(needed.map((name) => caches.match(name)))
    // With nothing loaded yet the answer is -1, so that a poll for 0 can't succeed too early. If
    // 12 files were loaded and 3 have no match in the caches, it is 3.
    return needed.length > 0 ? kept.filter((reply) => !reply).length : -1
  })

/** As if they had been fetched two years ago. */
const ageFiles = (page: Page) =>
  page.evaluate(async () => {
    for (const name of await caches.keys()) {
      const cache = await caches.open(name)
      for (const file of await cache.keys()) {
        const reply = await cache.match(file)
        if (!reply) continue
        // Only the date is replaced. The other headers go along, since the page needs them to stay
        // cross-origin isolated. 2 * 365 days of 86,400,000 ms put the reply 730 days back.
        const headers = new Headers(reply.headers)
        headers.set('Date', new Date(Date.now() - 2 * 365 * 86_400_000).toUTCString())
        await cache.put(file, new Response(reply.body, { headers }))
      }
    }
  })

/** The second visit is the first that the worker serves. */
async function visitTwice(): Promise<Page> {
  const page = await visit()
  await page.reload()
  await boardDrawn(page)
  expect(await isControlled(page)).toBe(true)
  return page
}

/**
 * The new tab belongs to the same context, even if the given page has been closed in the meantime.
 */
async function openTab(page: Page, path = '/'): Promise<Page> {
  const tab = await page.context().newPage()
  await tab.goto(path)
  return tab
}

async function analyse(page: Page) {
  await tool(page, 'Analyze').click()
  await page.locator('.thinking .pass').first().waitFor()
}

test(
  'opens, plays and analyses without a network after one visit, also years later',
  { timeout: PATIENCE },
  async () => {
    const online = await visit()
    await analyse(online)
    // The analysis comes first because it makes the page load the engine. The relay may stop only
    // when these files are in the cache, and that can take a while after their use.
    await expect.poll(() => missingFiles(online)).toBe(0)
    await ageFiles(online)
    await relay.stop()
    await online.close()

    const page = await openTab(online)
    await boardDrawn(page)
    await play(page, ['h2e2', 'h9g7'])
    await expect.poll(() => movesOf(page).count()).toBe(2)
    await analyse(page)
    // Without the headers of the cached replies the engine has but one thread.
    expect(await page.evaluate(() => crossOriginIsolated)).toBe(true)
    expect(await page.evaluate(async () => (await fetch('/skins/default-v3/move.wav')).ok)).toBe(
      true,
    )

    // A plain path gets the app from the cache too, and the app turns it into its hash address.
    await page.goto('/settings/board')
    await page.waitForURL('**/#/settings/board')
    await page.goto('/legal/privacy-en.html')
    expect(await page.title()).toContain('Privacy')
    // These pages aren't kept. They have to fail like any page without a server, and not show the
    // app in their place.
    for (const path of ['/auth/', '/guide/', '/setup-guide/', '/assistant-engine.html']) {
      await expect(page.goto(path)).rejects.toThrow('ERR_CONNECTION_REFUSED')
    }
  },
)

test('what was opened without a network comes when there is one again', async () => {
  const account = await newAccount()
  const book = await newBook(account, 1)
  const notebook = await newNotebook(account, [studyCard()])
  const { items } = await account.ask<{ items: GameRecord[] }>(`/collections/detail?id=${book}`)
  const page = await openPage({ path: '/#/records', context: account.browser })
  await page.getByText('My mistakes').waitFor()
  // The address, the button that shows the failure, and a button that is there once the content
  // has come.
  const screens = [
    [`/records/collection/${book}`, 'Failed to load, tap to retry', 'Start reading'],
    [`/study/${notebook}`, 'Try again', 'Show answer'],
    [`/r/${items[0].id}`, 'Retry', 'Analyze'],
  ]
  for (const [path, failure, sign] of screens) {
    // Just the API is cut off; the app itself is loaded already, and changing the hash opens a
    // screen without a page load. The calls must be let through again before the online event,
    // because that event starts the new attempt. The failure button is never pressed.
    await page.route('**/api/**', (route) => route.abort())
    await page.evaluate((hash) => {
      window.dispatchEvent(new Event('offline'))
      location.hash = hash
    }, path)
    await page.getByRole('button', { name: failure }).waitFor()
    await page.unroute('**/api/**')
    await page.evaluate(() => window.dispatchEvent(new Event('online')))
    await page.getByRole('button', { name: sign }).first().waitFor()
    await page.getByRole('button', { name: failure }).waitFor({ state: 'hidden' })
  }
})

const answerOffer = (page: Page, answer: 'Later' | 'Reload now') =>
  page.getByRole('button', { name: answer }).click()
const runsNext = (page: Page) => page.locator('script[src*="/index-"][src*=".next."]').count()

/** Answers what became of the new version. */
const lookForUpdate = (page: Page) =>
  page.evaluate(async () => {
    const registration = await navigator.serviceWorker.ready
    // An installing worker next becomes installed, or redundant if its installation failed. The
    // listener answers with whichever of the two comes first.
    const worker = (await registration.update()).installing
    await new Promise((resolve) => worker?.addEventListener('statechange', resolve, { once: true }))
    return worker?.state
  })

test('brings a new version without taking anything away', { timeout: PATIENCE }, async () => {
  // All three tabs run the old release under one worker. The first takes the update, the second
  // takes it after the first has done so, and the third puts it off in the middle of a note.
  const page = await visitTwice()
  const late = await openTab(page)
  const writing = await openTab(page)
  await boardDrawn(writing)
  await play(writing, ['h2e2'])
  await writing.getByText('Add a note').click()
  await writing.keyboard.type('the knight comes out')

  relay.isNextRelease = true
  // A single file that can't be fetched makes the whole installation fail, so no half-filled
  // release comes into use.
  relay.missing = /SettingsView/
  expect(await lookForUpdate(page)).toBe('redundant')
  relay.missing = null
  // Empties the log, so that it holds just the requests of the second, successful attempt.
  relay.asked.length = 0
  expect(await lookForUpdate(page)).toBe('installed')
  // What kept its content isn't fetched again.
  expect(relay.asked).not.toContain('/legal/agreement.html')

  await answerOffer(page, 'Reload now')
  await expect.poll(() => runsNext(page)).toBe(1)
  await answerOffer(late, 'Reload now')
  await expect.poll(() => runsNext(late)).toBe(1)

  // Another page keeps what was typed, and finds the parts of its own version, which the server has no more.
  await answerOffer(writing, 'Later')
  await writing.evaluate(() => (location.hash = '#/settings'))
  await writing.getByRole('heading', { name: 'Settings', level: 1 }).waitFor()
  await writing.goBack()
  await writing.getByText('the knight comes out').waitFor()
  expect(await runsNext(writing)).toBe(0)
})
