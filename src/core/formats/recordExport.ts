import { nodeToBinary_CBR } from '@/core/kestrune/binary/cbr'
import { nodeToBinary_XQF } from '@/core/kestrune/binary/xqf'
import type { KestruneInfo } from '@/core/kestrune/info'
import { nodeList2moveList, nodeToNodeList } from '@/core/kestrune/notation/moveLists'
import { nodeToData_DhtmlXQ } from '@/core/kestrune/text/dhtmlXq'
import { moveListToData_PGN } from '@/core/kestrune/text/pgn'
import { type MoveTreeNode, moveTreeToPlain } from '@/core/tree/moveTreeNode'
import { mainLineNodes } from '@/core/tree/treeWalk'
import type { PlainMoveNode } from '@/core/types'
import { writeCbl } from './cbl'
import type { CblBook } from './cblBook'
import { isCblV2Book } from './cblV2Book'
import { writeXqf } from './xqfWriter'

/**
 * A game as a file or a text of each format. Any node stands for its whole game; a missing
 * information record says nothing about it.
 */

export function exportDhtmlXQ(node: MoveTreeNode, info: KestruneInfo | null = null): string {
  return nodeToData_DhtmlXQ(plainGame(node), info ?? {})
}

/** The format has no variations here: the main line goes out with its comments. */
export function exportPgnText(node: MoveTreeNode, info: KestruneInfo | null = null): string {
  const game = plainGame(node)
  const line = nodeToNodeList(game)
  const [fen] = line
  const moves = nodeList2moveList(line, fen, 'iccs')
  const result = info?.result || '*'
  const comments = mainLineNodes(game).map(({ comment }) => comment)
  return moveListToData_PGN(moves, fen, comments, { ...info, result }, result)
}

export function exportXqfBlob(node: MoveTreeNode, info: KestruneInfo | null = null): Blob {
  return toFile(writeXqf(plainGame(node), withXqfNames(info)))
}

export function exportCbrBlob(node: MoveTreeNode, info: KestruneInfo | null = null): Blob {
  return toFile(nodeToBinary_CBR(plainGame(node), info ?? {}))
}

export function exportCblBlob(book: CblBook): Blob {
  return toFile(writeCbl(book))
}

/** Some games of a book as a book of their own, in the version that it came in. */
export function exportCblSelection(book: CblBook, games: readonly number[]): Blob {
  const selection = { ...book, books: games.map((index) => book.books[index]) }
  return toFile(writeCbl(selection, { version: isCblV2Book(book) ? 2 : 3 }))
}

/** The bytes of a whole file: "pgn", "cbr", or XQF for anything else. */
export function exportRecordBytes(
  format: string,
  node: MoveTreeNode,
  info: KestruneInfo | null = null,
): Uint8Array<ArrayBuffer> {
  if (format === 'pgn') return new TextEncoder().encode(exportPgnText(node, info))
  if (format === 'cbr') return nodeToBinary_CBR(plainGame(node), info ?? {})
  return nodeToBinary_XQF(plainGame(node), withXqfNames(info))
}

/** The format has one name for each player. */
function withXqfNames(info: KestruneInfo | null): KestruneInfo {
  return {
    ...info,
    redname: info?.redname || info?.red,
    blackname: info?.blackname || info?.black,
  }
}

function plainGame(node: MoveTreeNode): PlainMoveNode {
  return moveTreeToPlain(node.getRoot())
}

function toFile(bytes: Uint8Array<ArrayBuffer>): Blob {
  return new Blob([bytes], { type: 'application/octet-stream' })
}
