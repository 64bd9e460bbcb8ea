import { s2i } from '../position/geometry'
import { playMove, type Situation, situationToFen } from '../position/position'
import { ZobristKey } from '../position/zobrist'
import { checkThreat, hasLegalMove, legalList, type Position, toCells } from './rules'

/** What the attacker gets for a defender without a move; each ply before it counts one less. */
const WIN = 31_999

/** Every position keeps its grid until the search ends. */
const MOST_POSITIONS = 20_000

interface SearchNode {
  cells: Readonly<Situation>
  key: string
  /** The move that led here. */
  move: string
  parent: SearchNode | null
  children: SearchNode[]
  attacks: boolean
  /** Positive for a win of the attacker, negative for the end of his threats, 0 while unknown. */
  score: number
  depth: number
}

/**
 * Looks for a win in which every move gives check or leaves no reply. The answer holds the first
 * move and a score that tells the length of the line found; it is null when the search finds none,
 * or none before it has grown too large.
 */
export function findKill(
  position: Position,
  maximumDepth = Infinity,
): { move: string; score: number } | null {
  const cells = toCells(position)
  if (!cells) return null

  const root = createNode(cells, '', null)
  const expanded = new Set<string>()
  const queue = [root]
  for (const node of queue) {
    if (expanded.has(node.key)) continue
    expanded.add(node.key)
    const replies = listReplies(node)
    if (replies.length === 0) {
      node.score = node.attacks ? -WIN : WIN
      resolveParents(node)
    }
    if (node.depth >= maximumDepth || queue.length + replies.length > MOST_POSITIONS) continue
    node.children = node.attacks ? replies.filter(({ key }) => !expanded.has(key)) : replies
    for (const child of node.children) queue.push(child)
  }

  const win = root.children.find(({ score }) => score > 0)
  return win ? { move: win.move, score: win.score } : null
}

function createNode(
  cells: Readonly<Situation>,
  move: string,
  parent: SearchNode | null,
): SearchNode {
  return {
    cells,
    key: ZobristKey(situationToFen(cells)),
    move,
    parent,
    children: [],
    attacks: !parent?.attacks,
    score: 0,
    depth: (parent?.depth ?? 0) + 1,
  }
}

/** The defender may play anything, the attacker only what leaves no choice. */
function listReplies(node: SearchNode): SearchNode[] {
  return legalList(node.cells).flatMap(([from, to]) => {
    const after = playMove(node.cells, from, to)
    const counts = !node.attacks || checkThreat(after) || !hasLegalMove(after)
    return counts ? [createNode(after, `${s2i[from]}${s2i[to]}`, node)] : []
  })
}

/** Carries a settled score up the line, as far as it settles the positions before. */
function resolveParents(leaf: SearchNode): void {
  for (let node = leaf.parent; node; node = node.parent) {
    const scores = node.children.map(({ score }) => score)
    const win = node.attacks ? scores.find((score) => score > 0) : undefined
    if (win === undefined && scores.includes(0)) return
    const best = win ?? (node.attacks ? Math.max(...scores) : Math.min(...scores))
    node.score = best - Math.sign(best)
  }
}
