import { START_FEN } from '@/core/board/position'
import type { Collection } from '@/core/records/collection'
import type { RecordFields } from '@/core/records/gameRecord'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { Account } from './newAccount'

const ptr = { fen: START_FEN, move: '', flipBoard: false, flipHorizontal: false }

/** Each game says in a note which one it is. */
function game(place: number): RecordFields {
  const root = new MoveTreeNode({ fen: START_FEN, comment: `This is game ${place}` })
  return { title: `Round ${place}`, content: { v: 2, moveTree: root.serialize(), ptr } }
}

/** A collection of the account with so many games. Answers its id. */
export async function newBook(account: Account, count: number): Promise<string> {
  const { id } = await account.ask<Collection>('/collections/create', { title: 'Spring Open' })
  const records = Array.from({ length: count }, (_, index) => game(index + 1))
  await account.ask('/game-records/batch-create', { records, collection_id: id, dedupe: true })
  return id
}
