/*
 * Writes a game as a plain tree of named moves and rebuilds it by playing those moves again.
 * Writing fills the unknown squares, copies the nodes and puts what the start position can't show
 * into the meta. Reading goes the other way: it opens the game with the identities the record
 * knows, then replays the tree under the rules of JieqiGame. The identities have to be in place
 * before the first move, because the moves in a record don't name any.
 */
import { ChessPieceSide } from '@/core/board/pieces'
import { boardToFen, fenToBoard } from '@/core/board/position'
import type { BoardArray, PlainMoveNode } from '@/core/types'
import { formatJieqiFen, parseJieqiFen } from './fen'
import { isDealtSquare, isHiddenIdentity } from './deal'
import { JieqiGame } from './jieqiGame'
import type { JieqiNode } from './jieqiNode'
import { COVERED_TYPES, isCoveredPiece, jieqiPieceSide } from './pieces'
import { jieqiPoolFromBoard } from './pool'
import { isJieqiDealFen, type JieqiMeta } from './recordText'
import { jieqiMoveName, jieqiSquareFromName } from './squares'

/**
 * A game of covered pieces as a record: the tree of its moves, whose start position shows the pieces
 * face up, and beside it what that position can't say. Hidden pieces that nobody has seen are filled
 * in with whatever is left, and their squares listed.
 */

const HIDDEN_TYPES = [...new Set(COVERED_TYPES)]

export function fillJieqiIdentities(game: JieqiGame): { board: BoardArray; unknown: number[] } {
  const board = game.root.board.map((piece, square) => game.identity(square) || piece)
  // Named identities are already taken out of this pool, so the fillers can't use them a second
  // time.
  const pool = game.availablePool()
  const unknown: number[] = []
  for (const [square, piece] of board.entries()) {
    if (!isCoveredPiece(piece)) continue
    // Takes the first kind of the piece's own side that is still left. This is a placeholder and
    // not a guess at the truth, which is why the square goes on the unknown list.
    const filler = HIDDEN_TYPES.map((type) => jieqiPieceSide(piece) + type).find(
      (identity) => pool[identity] > 0,
    )
    if (!filler) throw new Error('Jieqi record pool exhausted')
    pool[filler] -= 1
    board[square] = filler
    unknown.push(square)
  }
  return { board, unknown }
}

export function jieqiGameToTree(game: JieqiGame): { node: PlainMoveNode; meta: JieqiMeta } {
  const { board, unknown } = fillJieqiIdentities(game)
  const side = game.root.turn === ChessPieceSide.BLACK ? 'b' : 'w'
  const top = { fen: `${boardToFen(board, side)} - - 0 1`, ...copyNode(game.root) }
  // Leads from a node to its copy. As nodes() gives a parent before its children, the parent's
  // copy is there when a child looks for it, and the children keep their order.
  const copies = new Map<JieqiNode, PlainMoveNode>([[game.root, top]])
  for (const node of game.nodes()) {
    if (!node.parent || !node.move) continue
    const copy = { move: jieqiMoveName(node.move), ...copyNode(node) }
    copies.set(node, copy)
    copies.get(node.parent)?.next.push(copy)
  }
  return { node: top, meta: jieqiRecordMeta(game, unknown) }
}

function copyNode({ comment, mainIndex }: JieqiNode): PlainMoveNode {
  return { comment, next: [], defaultIndex: mainIndex }
}

export function jieqiRecordMeta(game: JieqiGame, unknown: number[]): JieqiMeta {
  const { root, rootPool, isSetup } = game
  // The optional keys are left out when they have nothing to say. Only a set-up game stores its
  // root, since a standard one can be rebuilt from the deal.
  return {
    variant: 'jieqi',
    jieqi: {
      v: 1,
      ...(unknown.length > 0 && { unknown }),
      ...(isSetup && { root: formatJieqiFen(root.board, root.turn, rootPool) }),
    },
  }
}

/** Reads a record back. A line is cut at a move that can't be played, and the answer says so. */
export function jieqiGameFromTree(
  node: PlainMoveNode,
  meta: JieqiMeta | null = null,
): { game: JieqiGame; truncated: boolean } {
  const game = openGame(node.fen ?? '', meta)
  const truncated = !playTree(game, node)
  // The replay copies comments onto children only, so the root's own is set here.
  game.root.comment = node.comment
  // Replaying moves the current node about and would leave the game wherever the last try was
  // made.
  game.toStart()
  return { game, truncated }
}

function openGame(fen: string, meta: JieqiMeta | null): JieqiGame {
  const unknown = new Set(meta?.jieqi?.unknown)
  // Listed squares held only fillers. Setting them to 0 keeps an invented identity from being read
  // as a known one.
  const shown = fenToBoard(fen).map((piece, square) => (unknown.has(square) ? 0 : piece))
  const setup = meta?.jieqi?.root
  // Comes before the test for a deal, because a set-up position needn't look like one.
  if (setup) return openSetup(setup, shown)
  if (!isJieqiDealFen(fen) && meta?.variant !== 'jieqi') throw new Error('Not a Jieqi deal')
  const identities = shown.map((piece, square) => (isDealtSquare(square) ? piece : 0))
  return JieqiGame.standard({ identities })
}

function openSetup(text: string, shown: BoardArray): JieqiGame {
  const { board, turn, pool } = parseJieqiFen(text)
  const game = JieqiGame.setup({ board, turn, pool: pool ?? jieqiPoolFromBoard(board) })
  for (const [square, piece] of board.entries()) {
    if (isCoveredPiece(piece) && isHiddenIdentity(shown[square], piece)) {
      // Must happen before any move is replayed: a square that a move has started from can no
      // longer be named.
      game.setIdentity(square, shown[square])
    }
  }
  return game
}

/** Answers whether every move could be played. */
function playTree(game: JieqiGame, top: PlainMoveNode): boolean {
  let isWhole = true
  // A stack of its own instead of recursion, so a very long line can't exhaust the call stack.
  const pending = [{ plain: top, node: game.root }]
  for (let next = pending.pop(); next; next = pending.pop()) {
    const { plain, node } = next
    const played = plain.next.flatMap((child, index) => {
      const childNode = tryMove(game, node, child.move)
      // A child that fails takes its whole subtree with it, while its siblings are still played.
      if (!childNode) return []
      if (child.comment) childNode.comment = child.comment
      // Looks the node up instead of copying the index, as lost siblings shift the places: if
      // child 0 fails and the default is 1, the main child ends up at 0.
      if (index === plain.defaultIndex) node.mainIndex = node.children.indexOf(childNode)
      return [{ plain: child, node: childNode }]
    })
    isWhole &&= played.length === plain.next.length
    // Reversed so that the first child is popped first and its line is replayed before its
    // siblings' lines.
    pending.push(...played.toReversed())
  }
  return isWhole
}

function tryMove(game: JieqiGame, from: JieqiNode, move = ''): JieqiNode | null {
  if (move.length < 4) return null
  game.go(from)
  try {
    // A piece listed as unknown can be captured here but not moved, since play refuses to turn it
    // without a name. The line is then cut at that move.
    return game.play(jieqiSquareFromName(move), jieqiSquareFromName(move.slice(2)))
  } catch {
    return null
  }
}
