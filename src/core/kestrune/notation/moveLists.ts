import { checkMoveCount } from '@/core/tree/gameSize'
import { mainLineNodes } from '@/core/tree/treeWalk'
import type { PlainMoveNode } from '@/core/types'
import { turnFen, turnMove } from '../position/mirror'
import {
  defaultFen,
  fenToSituation,
  isPositionText,
  type Situation,
  trustedFen,
} from '../position/position'
import { playLegalMove } from '../rules/rules'
import { chineseToWxf, nameInChinese } from './chineseNotation'
import { Node2ICCS } from './iccs'
import { type ConvertedMove, defaultOptions, notationOf, type NotationOptions } from './notation'
import { Node2WXF, wxfToNode } from './wxf'

type ReadMove = (move: string, cells: Readonly<Situation>) => string | null

const readers: Record<ReturnType<typeof notationOf>, ReadMove> = {
  ICCS: readSquares,
  WXF: wxfToNode,
  Chinese: (move, cells) => wxfToNode(chineseToWxf(move), cells),
}

/**
 * Reads moves of one notation, as far as they are legal, into coordinate moves behind their start
 * position. An ICCS move may name its squares in the wrong order.
 */
export function stepList2nodeList(stepList: readonly string[], fen = defaultFen): string[] {
  const { start, moves } = splitStart(stepList, fen)
  const read = readers[notationOf(moves.at(0))]
  const nodeList = [start]
  let cells = fenToSituation(start)
  for (const move of moves) {
    const node = read(move, cells)
    const after = node && playLegalMove(cells, node)
    if (!after) break
    nodeList.push(node)
    cells = after
  }
  return nodeList
}

function readSquares(move: string, cells: Readonly<Situation>): string {
  const [from, to] = move.toLowerCase().split('-', 2)
  return playLegalMove(cells, `${from}${to}`) ? `${from}${to}` : `${to}${from}`
}

/** Names the coordinate moves of a line: "iccs", "wxf", or Chinese for anything else. */
export function nodeList2moveList(
  nodeList: readonly string[],
  fen = defaultFen,
  notation?: string,
  options: NotationOptions = defaultOptions,
  mirrored = false,
): string[] {
  const { start, moves } = splitStart(nodeList, fen)
  const names = [mirrored ? turnFen(start) : start]
  let [position] = names
  for (const move of moves) {
    const step = nameMove(mirrored ? turnMove(move) : move, position, notation, options)
    if (step.move === 'None' || step.move === '无效着法') break
    names.push(step.move)
    position = step.movedFen
  }
  return names
}

/** The start position and the moves of a tree's main line. */
export function nodeToNodeList(root: PlainMoveNode): string[] {
  const [{ fen = defaultFen }, ...line] = mainLineNodes(root)
  return [fen, ...line.map(({ move = '' }) => move)]
}

function nameMove(
  move: string,
  fen: string,
  notation: string | undefined,
  options: NotationOptions,
): ConvertedMove {
  if (notation === 'iccs') return Node2ICCS(move, fen)
  return notation === 'wxf' ? Node2WXF(move, fen) : nameInChinese(move, fen, options)
}

/** A list of moves may be led by its start position, which then counts more than the one given beside it. */
export function splitStart(
  list: readonly string[],
  fen: string,
): { start: string; moves: readonly string[] } {
  const [first, ...moves] = list
  if (first !== undefined && isPositionText(first)) return { start: first, moves }
  return { start: trustedFen(fen), moves: list }
}

/**
 * Makes a tree of one line; whoever calls answers for the moves. The first comment belongs to the
 * start position.
 */
export function stepListToNode(
  fen: string,
  moves: readonly string[],
  comments: readonly string[] = [],
): PlainMoveNode {
  checkMoveCount(moves.length)
  const root: PlainMoveNode = {
    fen: fen || defaultFen,
    comment: comments[0] ?? '',
    next: [],
    defaultIndex: 0,
  }
  let last = root
  for (const [index, move] of moves.entries()) {
    const node = { move, comment: comments[index + 1] ?? '', next: [], defaultIndex: 0 }
    last.next.push(node)
    last = node
  }
  return root
}
