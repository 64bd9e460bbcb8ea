/*
 * Plays rounds of practice in the browser and compares what the screen says with what the server
 * has stored. Each test makes its own account and notebook, so the counts of due cards depend on
 * nothing else. openPractice opens a round and waits for the board; play then answers a card, and
 * verdict reads the judgement. Answers reach the server in the background, so stored results are
 * polled before they are relied on. Network and engine failures are made by cutting off the
 * context or single requests.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { GameRecord } from '@/core/records/gameRecord'
import { openPage, type PageOptions, picture } from './support/app'
import { boardDrawn, play } from './support/boardPage'
import { type Account, newAccount } from './support/newAccount'
import { newNotebook } from './support/newNotebook'
import { studyCard } from './support/studyCard'

/**
 * Without exact, a name also matches as a part of a longer one, in upper or lower case.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const verdict = (page: Page) => page.getByRole('status').getByRole('heading')

async function openPractice(account: Account, path: string, options: PageOptions = {}) {
  // The options come last and can replace the context or the path.
  const page = await openPage({ path: `/#/study/${path}`, context: account.browser, ...options })
  await boardDrawn(page)
  return page
}

test('a round of due cards is judged by what is known and by the engine, and the server hears of it', async () => {
  const account = await newAccount()
  // Three moves have known values. h2e2 is the best with 90, and a0a1 with 40 lies 50 below it,
  // which makes it a blunder. A move that isn't listed, such as e3e4 further down, has to be
  // judged by the engine.
  const card = studyCard({ wins: { h2e2: 90, b2e2: 88, a0a1: 40 } })
  const book = await newNotebook(account, [card, card, card])
  const page = await openPractice(account, book)

  await play(page, ['h2e2'])
  await expect.poll(() => verdict(page).textContent()).toContain('Best')
  await picture(page, 'practice-right')
  await button(page, 'Next').click()

  await play(page, ['a0a1'])
  await expect.poll(() => verdict(page).textContent()).toContain('Blunder')
  await page.getByRole('button', { name: /^Best/ }).click()
  await picture(page, 'practice-solution')
  await button(page, 'Redo').click()
  await play(page, ['h2e2'])
  await expect.poll(() => verdict(page).textContent()).toContain('Best')
  await button(page, 'Next').click()

  await play(page, ['e3e4'])
  await page.getByText(/Your move/).waitFor()
  // The engine takes its time. The part without the first letter fits the word at the start of the
  // heading as well as within it, so the poll ends when no evaluation is pending.
  await expect.poll(() => verdict(page).textContent()).not.toContain('valuati')
  await button(page, 'Finish').click()
  await page.getByRole('heading', { name: 'Round complete' }).waitFor()
  await picture(page, 'practice-summary')

  const due = () => account.ask<{ due: number }>(`/study/summary?collection_id=${book}`)
  // The last answer may still be on its way when the summary shows. Nothing due means that the
  // server has all three.
  await expect.poll(async () => (await due()).due).toBe(0)
  const { items } = await account.ask<{ items: GameRecord[] }>(
    `/game-records/list?collection_id=${book}&kind=position`,
  )
  // Another try at the second card doesn't count.
  expect(items.map(({ study }) => study?.interval_days).toSorted()).toEqual([0, 0, 1])
  // Nothing is left for one.
  expect(await button(page, 'Another round').count()).toBe(0)
  await page.reload()
  // After a reload the round is gone, and the page must know from the server when the next card is
  // due.
  await page.getByText(/Next due: in \d+ min/).waitFor()
})

test('a round goes on where it was left for the board', async () => {
  const account = await newAccount()
  const card = studyCard({ meta: { side: 'w' } })
  const book = await newNotebook(account, [card, card, card])
  const page = await openPractice(account, book)
  await play(page, ['h2e2'])
  await button(page, 'Next').click()
  await play(page, ['a0a1'])
  await button(page, 'Analyze on board').click()
  await button(page, 'Back to practice').click()
  await expect.poll(() => verdict(page).textContent()).toContain('Blunder')
  // Both the verdict and the place in the round have to survive the way to the board and back.
  await page.getByText('2 / 3').waitFor()
  await button(page, 'Next').click()
  await button(page, 'Finish').click()
  const figures = page.locator('dl')
  // textContent joins the figures without spaces. The first card was right, the second wrong, and
  // the third was passed over without an answer.
  await expect.poll(() => figures.textContent()).toBe('1correct1wrong1still due')
})

test('another round through all cards knows that they are answered', async () => {
  const account = await newAccount()
  const book = await newNotebook(account, [studyCard(), studyCard()])
  const page = await openPractice(account, `${book}?mode=all`)
  const figures = page.locator('dl')
  // Looking at the answer counts as wrong. The second card is passed over, which gives 0, 1 and 1
  // still due.
  await button(page, 'Show answer').click()
  await button(page, 'Next').click()
  await button(page, 'Finish').click()
  await expect.poll(() => figures.textContent()).toBe('0correct1wrong1still due')
  await button(page, 'Another round').click()
  await button(page, 'Next').click()
  await button(page, 'Finish').click()
  // Nothing is answered in this round. Card one was answered in the round before and isn't due any
  // more, so just card two is left, although mode=all shows both.
  await expect.poll(() => figures.textContent()).toBe('0correct0wrong1still due')
})

test('the keyboard keeps its place when the button that had it goes', async () => {
  const account = await newAccount()
  const book = await newNotebook(account, [studyCard(), studyCard()])
  const page = await openPractice(account, book)
  // press() puts the focus on the button first. On card 1 there is nothing before it, so
  // 'Previous' goes away with the focus on it. Tab then shows where the focus was kept: one step
  // further has to be 'Next'.
  await button(page, 'Next').press('Enter')
  await button(page, 'Previous').press('Enter')
  await page.getByText('1 / 2').waitFor()
  await page.keyboard.press('Tab')
  await expect.poll(() => page.locator(':focus').textContent()).toBe('Next')
  await page.keyboard.press('Enter')
  await button(page, 'Finish').press('Enter')
  await page.getByText('Round complete').waitFor()
  // The same again for 'Finish', which gives way to the summary.
  await page.keyboard.press('Tab')
  await expect.poll(() => page.locator(':focus').textContent()).toBe('Another round')
})

test('practice goes on without the network, and its answers arrive later', async () => {
  const account = await newAccount()
  const book = await newNotebook(account, Array(2).fill(studyCard()))
  const page = await openPractice(account, book, { size: 'phone' })
  // The cards have to be loaded before this; from here on both answers can be kept on the device
  // only.
  await page.context().setOffline(true)
  await button(page, 'Show answer').press('Enter')
  await page.getByText('Saved on this device, waiting to upload').waitFor()
  await button(page, 'Next').press('Enter')
  await page.getByText('2 / 2').waitFor()
  await play(page, ['h2e2'])
  await expect.poll(() => verdict(page).textContent()).toContain('Best')

  // Nobody has to practise again for that.
  await page.goto('about:blank')
  await page.context().setOffline(false)
  await page.goto('/#/records')
  const intervals = async () => {
    const { items } = await account.ask<{ items: GameRecord[] }>(
      `/game-records/list?collection_id=${book}&kind=position`,
    )
    return items.map(({ study }) => study?.interval_days)
  }
  // The card whose answer was shown gets 0, the one answered with h2e2 gets 1.
  await expect.poll(intervals).toEqual([0, 1])
  await page.getByText('2 cards', { exact: true }).waitFor()
})

test('an answer waits for an engine that cannot be loaded, and is told why', async () => {
  const account = await newAccount()
  const book = await newNotebook(account, [studyCard()])
  // Starts on a page outside the app, so that the engine's files are blocked before the app asks
  // for them.
  const page = await openPage({ context: account.browser, path: '/legal/privacy-en.html' })
  await page.route(/pikafish/, (route) => route.abort())
  // Listening begins before the app is opened, or the message could pass unnoticed. It is awaited
  // after the move.
  const givenUp = page.waitForEvent('console', (message) => /giving up/.test(message.text()))
  await page.goto(`/#/study/${book}`)
  await boardDrawn(page)
  await play(page, ['e3e4'])
  await givenUp
  await button(page, 'Evaluate').click()
  await page.getByText(/engine can’t be loaded/).waitFor()
  expect(await verdict(page).textContent()).toContain('Awaiting evaluation')
})

test('a long list opens at any of its cards and loads only the pages that it needs', async () => {
  const account = await newAccount()
  const book = await newNotebook(account, Array(170).fill(studyCard()))
  // An empty page gives time to attach the listener before the first request goes out.
  const page = await openPage({ context: account.browser, path: 'about:blank' })
  const offsets: (string | null)[] = []
  page.on('request', (request) => {
    const url = new URL(request.url())
    if (url.pathname === '/api/study/due') offsets.push(url.searchParams.get('offset'))
  })
  // i counts from 0, so 149 is card 150. The offsets go up by 50: card 150 is the last one of the
  // part from 100, and the next card needs the part from 150.
  await page.goto(`/#/study/${book}?mode=all&i=149`)
  await page.getByText('150 / 170').waitFor()
  await button(page, 'Next').click()
  await page.getByText('151 / 170').waitFor()
  await expect.poll(() => page.url()).toContain('i=150')
  // The list is compared as a whole, so a part that is fetched twice or needlessly would fail the
  // test too.
  expect(offsets).toEqual(['100', '150'])

  await button(page, '151 / 170').click()
  await button(page, 'Load more').click()
  // The name has to begin with 1 and a space, which leaves out 10 or 151.
  await page.getByRole('button', { name: /^1 / }).click()
  await page.getByText('1 / 170', { exact: true }).waitFor()
  expect(offsets).toEqual(['100', '150', '0'])
})

test('nobody practises the cards of somebody else', async () => {
  const owner = await newAccount()
  const book = await newNotebook(owner, [studyCard()])
  const { items } = await owner.ask<{ items: GameRecord[] }>(
    `/game-records/list?collection_id=${book}`,
  )
  // Another account tries the single card, then the whole notebook, and finally its own overview,
  // where the foreign card mustn't count as due.
  const stranger = await newAccount()
  const page = await openPage({
    path: `/#/study/card/${items[0].id}`,
    context: stranger.browser,
  })
  await page.getByRole('heading', { name: 'Failed to load' }).waitFor()
  await page.goto(`/#/study/${book}`)
  await page.getByText('The collection doesn’t exist').waitFor()
  await page.goto('/#/study')
  await page.getByRole('heading', { name: 'Nothing due right now' }).waitFor()
  await picture(page, 'practice-empty')
})

test('a notebook leads to each of its cards and to those that are due, and counts them afterwards', async () => {
  const account = await newAccount()
  const book = await newNotebook(account, Array(3).fill(studyCard()))
  const page = await openPage({
    path: `/#/records/collection/${book}`,
    context: account.browser,
    size: 'phone',
  })
  const row = button(page, '2 Card 2')
  await row.waitFor()
  // From another device, it comes first.
  await account.ask('/game-records/create', { ...studyCard(), title: 'New', collection_id: book })
  // The screen still shows the old list, in which this is card 2. The new card has pushed it to
  // the third place, so the click must go by the card and not by its number.
  await row.click()
  await page.getByText('3 / 4').waitFor()
  await button(page, 'Back').click()

  await button(page, 'Practice (4 due)').click()
  // Holds the answer back for a second, so that 'Back' is pressed before the server has heard of
  // it. The count must come down from 4 to 3 all the same.
  await page.route('**/api/study/answer', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1000))
    await route.continue()
  })
  await button(page, 'Show answer').click()
  await button(page, 'Back').click()
  await button(page, 'Practice (3 due)').waitFor()
  await picture(page, 'notebook')
  await button(page, 'Back').click()
  await page.getByText('3 due', { exact: true }).waitFor()
})
