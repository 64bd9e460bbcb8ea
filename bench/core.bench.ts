/*
 * Builds a game tree of about 10,000 nodes and times what the application does with it:
 * converting, writing, reading, storing, restoring, naming moves and playing one. The steps share
 * one tree and one game, so their order matters: storing needs the restored history, and restoring
 * needs the stored texts. After that the rules are timed by counting positions. A wrong number of
 * nodes or positions throws.
 */
import { fenToBoard, START_FEN } from '@/core/board/position'
import { countPositions } from '@/core/game/countPositions'
import { Xiangqi } from '@/core/game/xiangqi'
import { MoveTreeNode, moveTreeToPlain, plainToMoveTree } from '@/core/tree/moveTreeNode'

/** How long a very large game and the rules take; the numbers of positions are checked on the way. */

const NODES = 10_000
const POSITIONS = [44, 1920, 79_666, 3_290_240]

function measure<Result>(name: string, run: () => Result): Result {
  const start = performance.now()
  const result = run()
  console.log(`${name.padEnd(44)}${(performance.now() - start).toFixed(1).padStart(9)} ms`)
  return result
}

/** One long line with a comment on every tenth move and an alternative beside every fourth. */
function buildLongGame(): MoveTreeNode {
  // Two horses go out and come home, so the start position returns after every four plies and the
  // line can go on without end.
  const shuffle = ['h0g2', 'h9g7', 'g2h0', 'g7h9']
  const root = new MoveTreeNode({ fen: START_FEN })
  let node = root
  // Four fifths go to the main line: 8000 plies, with 2000 alternatives beside them and the root,
  // make 10,001 nodes.
  for (let ply = 0; ply < (NODES - 1) * 0.8; ply++) {
    const comment = ply % 10 === 0 ? `第${ply}步\n变化` : ''
    const before = node
    node = before.addChild(new MoveTreeNode({ move: shuffle[ply % 4], comment }, before))
    // The alternative is added after the main move, at plies where red stands in the start
    // position, so b0c2 can be played there.
    if (ply % 4 === 0) before.addChild(new MoveTreeNode({ move: 'b0c2' }, before))
  }
  return root
}

const root = measure(`build about ${NODES} nodes`, buildLongGame)
const plain = measure('to the plain tree', () => moveTreeToPlain(root))
measure('from the plain tree', () => plainToMoveTree(plain))
const text = measure('write the tree text', () => root.serialize())
const copy = measure('read the tree text', () => MoveTreeNode.deserialize(text))
if (copy.countNodes() !== root.countNodes()) throw new Error(`Read ${copy.countNodes()} nodes back`)

const game = new Xiangqi()
game.moveTree = root
measure('go to the end', () => game.restoreHistory())
const stored = measure('store the game', () => [
  game.serializeMoveTree(),
  game.serializeMoveTreePtr(),
])
measure('restore the game', () => game.deserialize(stored[0], stored[1]))
measure('list the moves with names', () => game.getMoveList())
measure('list the moves with names again', () => game.getMoveList())
measure('play a move at the end', () => game.makeMoveByString('e0e1'))

for (const [index, expected] of POSITIONS.entries()) {
  // The first entry, 44, belongs to depth 1.
  const depth = index + 1
  const count = measure(`count positions, depth ${depth}`, () =>
    countPositions(fenToBoard(START_FEN), 'w', depth),
  )
  if (count !== expected) throw new Error(`${count} positions at depth ${depth}, not ${expected}`)
}
