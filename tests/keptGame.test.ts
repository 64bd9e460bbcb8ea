import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { GameRecord } from '@/core/records/gameRecord'
import { openBoard, play } from './support/boardPage'
import { type Account, newAccount } from './support/newAccount'

const OPENING = ['h2e2', 'h9g7', 'h0g2', 'i9h9']

/** As after the login page, which brings back what was to be done. */
async function saveBoard(page: Page) {
  await page.goto('/#/?pendingAction=saveRecord')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await page.getByText('Saved', { exact: true }).waitFor()
}

async function savedRecord(account: Account): Promise<GameRecord> {
  const { items } = await account.ask<{ items: GameRecord[] }>('/game-records/list')
  return account.ask(`/game-records/detail?id=${items[0].id}`)
}

const savedMoves = async (account: Account) => (await savedRecord(account)).move_count

test('a saved game goes on by itself, at whatever device', async () => {
  const account = await newAccount()
  const first = await openBoard({ context: account.browser })
  await play(first, OPENING)
  await saveBoard(first)
  await play(first, ['i0h0'])
  await expect.poll(() => savedMoves(account)).toBe(5)
})
