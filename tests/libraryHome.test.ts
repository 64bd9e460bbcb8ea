/*
 * Watches the library home and its lists keep up with what happens on the server, while the
 * network fails and for guests. The tests fill a fresh account through its helpers and
 * account.ask, open the page with account.browser, and wait for buttons whose names carry the
 * counts. Requests are held back or aborted with page.route, which stays in force until unroute.
 * What each test proves therefore hangs on the order: first the route, then the step that sends
 * the request, then the release.
 */
import { expect, test } from 'vitest'
import { cover, openPage, picture } from './support/app'
import { newAccount } from './support/newAccount'
import { newBook } from './support/newBook'
import { newNotebook } from './support/newNotebook'
import { studyCard } from './support/studyCard'

test('the home shows what was read and saved meanwhile, and itself without a server', async () => {
  const account = await newAccount()
  await newBook(account, 2)
  const page = await openPage({ path: '/#/records', context: account.browser })
  await page.getByRole('button', { name: 'Spring Open 2 games' }).waitFor()

  await page.getByRole('tab', { name: 'Featured' }).click()
  await page.getByText('Practical endgames').click()
  const game = page.locator('[id^=record-]').first()
  await game.hover()
  // Two quick clicks, yet the count below is expected to be 1: the second must not save the game
  // again.
  await game.getByRole('button', { name: 'Save' }).dblclick()
  await page.getByText('Saved to My Games').waitFor()
  await picture(page, 'library-featured')
  await page.getByRole('tab', { name: 'Mine' }).click()
  await page.getByRole('button', { name: 'Uncategorized 1 games' }).waitFor()

  // What was read may reach the server only after its reader has left the board.
  let arrive = () => {}
  // A promise runs its function at once, so arrive already is the real resolve when the route is
  // set up. The empty function before it satisfies the compiler.
  const isHome = new Promise<void>((resolve) => (arrive = resolve))
  await page.route('**/recent/touch', (route) => isHome.then(() => route.continue()))
  await page.getByRole('button', { name: 'Spring Open' }).click()
  // The wait starts before the click, or a quick request could be missed.
  const sent = page.waitForRequest('**/recent/touch')
  await page.getByText('Round 2', { exact: true }).click()
  await sent
  // Changes just the fragment, so the document lives on and with it the request that is still
  // held.
  await page.goto('/#/records')
  await page.getByRole('heading', { name: 'Collections' }).waitFor()
  // The home is already on screen, so the progress has to show up there without another visit.
  // Round 2 is the second of two games, hence 2/2.
  arrive()
  const read = page.getByRole('button', { name: 'Spring Open Read to 2/2' })
  await read.waitFor()
  await picture(page, 'library-home')

  await page.route('**/api/**', (route) => route.abort())
  await page.reload()
  // With the API cut off, the row can only come from what the browser has kept.
  await read.waitFor()
  await page.getByRole('button', { name: 'Refresh collections' }).click()
  await page.getByText('Network error').waitFor()
  await page.goto('/#/records/recent')
  const failure = page.getByText('Failed to load, tap to retry')
  await failure.waitFor()
  // The route has to go before the retry, which would fail like the first attempt otherwise.
  await page.unroute('**/api/**')
  await failure.click()
  await read.hover()
  await page.getByRole('button', { name: 'Delete' }).click()
  await page.getByText('Nothing read yet').waitFor()
  await page.getByRole('button', { name: 'Back' }).click()
  await page.getByRole('heading', { name: 'Collections' }).waitFor()
  await read.waitFor({ state: 'hidden' })
})

test('opened for the first time, the home moves no row from under a finger', async () => {
  const account = await newAccount()
  const id = await newBook(account, 2)
  // Gives the account something read, so that the answer held back below has a row to bring.
  await account.ask('/recent/touch', { collection_id: id, resume_index: 0 })
  const context = account.browser
  // Starts on a plain page of the same site, so that the route and the wait are in place before
  // the library loads.
  const page = await openPage({ path: '/legal/privacy-en.html', size: 'phone', context })
  let answer = () => {}
  const isLate = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/recent/list*', (route) => isLate.then(() => route.continue()))
  const counted = page.waitForResponse('**/game-records/list*')
  await page.goto('/#/records')
  await counted
  const rows = page.locator('.van-pull-refresh button')
  const places = () => rows.evaluateAll((all) => all.map((row) => row.getBoundingClientRect().y))
  const early = await places()
  answer()
  await page.getByRole('button', { name: 'Spring Open Read to' }).waitFor()
  // Rows may be added below, but those already there must not shift: 120, 180 may become 120, 180,
  // 240, but not 180, 240, 300.
  expect((await places()).slice(0, early.length)).toEqual(early)
})

test('opened without a network, the home shows what is new once there is one again', async () => {
  const account = await newAccount()
  await newBook(account, 2)
  const page = await openPage({ path: '/#/records', context: account.browser })
  const known = page.getByRole('button', { name: 'Spring Open 2 games' })
  await known.waitFor()
  await page.route('**/api/**', (route) => route.abort())
  await page.reload()
  await known.waitFor()
  // Aborting requests doesn't make the browser report a lost connection, so the events are sent by
  // hand.
  await page.evaluate(() => window.dispatchEvent(new Event('offline')))
  await account.ask('/collections/create', { title: 'Club evening' })
  // Must come before the online event, or whatever that sets off would still be aborted.
  await page.unroute('**/api/**')
  await page.evaluate(() => window.dispatchEvent(new Event('online')))
  await page.getByRole('button', { name: 'Club evening' }).waitFor()
})

test('left open on a phone overnight, the library shows the cards that are due by then', async () => {
  const account = await newAccount()
  const book = await newNotebook(account, [studyCard()])
  const page = await openPage({ path: '/legal/privacy-en.html', context: account.browser })
  // Installed before the library loads, so that it runs on the controlled clock from the start.
  await page.clock.install()
  // Each night adds one card on the server and moves the page's clock by twelve hours; the event
  // then tells the page that its visibility has changed. The number due thus climbs from 1 to 4
  // over three nights, each spent on a different screen.
  const spendNight = async () => {
    await cover(page)
    const records = [{ title: 'Another card', ...studyCard() }]
    await account.ask('/game-records/batch-create', { records, collection_id: book })
    await page.clock.fastForward('12:00:00')
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  }
  await page.goto('/#/records')
  await page.getByRole('button', { name: 'My mistakes 1 due' }).waitFor()
  await spendNight()
  await page.getByRole('button', { name: 'My mistakes 2 due' }).click()
  await page.getByRole('button', { name: 'Practice (2 due)' }).waitFor()
  await spendNight()
  await page.getByRole('button', { name: 'Practice (3 due)' }).waitFor()
  await page.goto('/#/records/collections')
  await page.getByRole('button', { name: 'My mistakes 3 due' }).waitFor()
  await spendNight()
  await page.getByRole('button', { name: 'My mistakes 4 due' }).waitFor()
})

test('on a phone the lists keep their place, whatever has the focus', async () => {
  const account = await newAccount()
  await newBook(account, 2)
  const page = await openPage({ path: '/#/records', size: 'phone', context: account.browser })
  await page.getByRole('button', { name: 'Spring Open 2 games' }).waitFor()
  await page.getByRole('button', { name: 'New', exact: true }).focus()
  // Focusing an element makes the browser scroll it into view, which could push the lists
  // sideways.
  expect(await page.locator('.van-pull-refresh').evaluate((lists) => lists.scrollLeft)).toBe(0)
})

test('without an account there are the featured collections, and a way to sign in', async () => {
  const page = await openPage({ path: '/#/records', size: 'phone' })
  await page.getByText('Sign in to see your games').waitFor()
  await picture(page, 'library-guest')
  await page.getByRole('tab', { name: 'Featured' }).tap()
  await page.getByText('Practice by pattern').tap()
  await page.getByText('Double cannon').tap()
  await page.locator('[id^=record-]').first().waitFor()
  // Means something only because a game is visible by now; before that the count would be 0 in any
  // case.
  expect(await page.getByRole('button', { name: 'Save' }).count()).toBe(0)
  await page.goBack()
  await page.route('**/api/**', (route) => route.abort())
  await page.getByText('Horse at the trough').tap()
  const failure = page.getByText('Failed to load, tap to retry')
  await failure.waitFor()
  await page.unroute('**/api/**')
  await failure.tap()
  await page.locator('[id^=record-]').first().waitFor()
  await page.goto('/#/records/recent')
  // The address to return to travels along in the query.
  await page.waitForURL('**/auth/#/login?redirect=*')
})
