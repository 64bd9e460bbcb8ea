import { isMoveText } from '@/core/board/moves'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { decodeScore, encodeScore } from './cacheScore'
import { canPlay } from './legalMoves'

/** Writes the best move of each moved piece as "number:move:score". */
export function encodePieceBest(nodes: readonly MoveTreeNode[]): string {
  const entries = nodes.flatMap(({ pieceBest }, number) =>
    pieceBest && isMoveText(pieceBest.move)
      ? [`${number}:${pieceBest.move}:${encodeScore(pieceBest.score) ?? ''}`]
      : [],
  )
  return entries.join(';')
}

/** Takes over the entries that fit their node's move and drops the rest. */
export function decodePieceBest(nodes: readonly MoveTreeNode[], text: unknown): void {
  if (typeof text !== 'string') return
  for (const part of text.split(';')) {
    const [, number, move, code] = /^(\d+):([a-i]\d[a-i]\d):(-?\d+)?$/.exec(part) ?? []
    const node = nodes[Number(number)]
    if (!node?.parent || node.move.slice(0, 2) !== move.slice(0, 2)) continue
    if (!canPlay(node.parent.getFen() ?? '', move)) continue
    node.pieceBest = { move, score: code ? decodeScore(Number(code)) : null }
  }
}
