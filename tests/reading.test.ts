import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { START_FEN } from '@/core/board/position'
import type { Collection } from '@/core/records/collection'
import type { RecordFields } from '@/core/records/gameRecord'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { type PageOptions, openPage, picture } from './support/app'
import { type Account, newAccount } from './support/newAccount'

const ptr = { fen: START_FEN, move: '', flipBoard: false, flipHorizontal: false }

/** Each game says in a note which one it is. */
function game(place: number): RecordFields {
  const root = new MoveTreeNode({ fen: START_FEN, comment: `This is game ${place}` })
  return { title: `Round ${place}`, content: { v: 2, moveTree: root.serialize(), ptr } }
}

async function newBook(account: Account, count: number): Promise<string> {
  const { id } = await account.ask<Collection>('/collections/create', { title: 'Spring Open' })
  const records = Array.from({ length: count }, (_, index) => game(index + 1))
  await account.ask('/game-records/batch-create', { records, collection_id: id, dedupe: true })
  return id
}

const openBook = (account: Account, id: string, options: PageOptions = {}) =>
  openPage({ path: `/#/c/${id}/1`, context: account.browser, ...options })

const bar = (page: Page, text: string) => page.locator('.banner', { hasText: text })

test('leafs through a book as fast as one taps, and never shows another game', async () => {
  const account = await newAccount()
  const page = await openBook(account, await newBook(account, 300), { size: 'phone' })
  await bar(page, '1/300').waitFor()
  const next = page.getByRole('button', { name: 'Next game' })
  for (let taps = 0; taps < 30; taps += 1) await next.dispatchEvent('click')
  await bar(page, '31/300').getByText('Round 31').waitFor()
  await picture(page, 'reading')
})
