/*
 * Checks how a move tree is built, walked, reordered and carried over into plain data and stored
 * text. A root gets its position from a FEN or a board, and each later node plays its move on the
 * position of its parent, so trees grow from the top down. The cases for plain data and text send
 * a tree out and back, then compare the order of children, the comments and the main line, which
 * `defaultIndex` selects.
 */
import { describe, expect, it } from 'vitest'
import { ChessPiece } from '@/core/board/pieces'
import { fenToBoard, START_FEN } from '@/core/board/position'
import { MoveTreeNode, moveTreeToPlain, plainToMoveTree } from './moveTreeNode'

/** Plays lines from the start position; moves that several lines share become one node. */
function treeOf(...lines: string[]): MoveTreeNode {
  const root = new MoveTreeNode({ fen: START_FEN })
  for (const line of lines) {
    let node = root
    for (const move of line.split(' ')) {
      // The parent is needed twice: the constructor plays the move on its position, and `addChild`
      // hangs the node below it. "h2e2 h9g7" and "h2e2 b9c7" thus give one h2e2 with two children.
      node = node.getChildByUciMove(move) ?? node.addChild(new MoveTreeNode({ move }, node))
    }
  }
  return root
}

const movesOf = (nodes: MoveTreeNode[]) => nodes.map((node) => node.move)

describe('a new node', () => {
  it('reads its position at the root', () => {
    const root = new MoveTreeNode({ fen: START_FEN })
    // `side` is the player who made the move, not the one to move. Red begins, so the root has
    // "b".
    expect(root).toMatchObject({ side: 'b', move: '', moveId: '', parent: null })
    expect(root.board).toEqual(fenToBoard(START_FEN))
    expect(root.moveCord).toEqual([
      [-1, Number.NaN],
      [-1, Number.NaN],
    ])
  })

  it('writes the side to move of a root that has a board alone', () => {
    const board = fenToBoard(START_FEN)
    expect(new MoveTreeNode({ board, side: 'w' }).getFen()).toBe(START_FEN.replace(/w$/, 'b'))
  })

  it('plays its move on a copy of the position before it', () => {
    const root = new MoveTreeNode({ fen: START_FEN })
    const capture = new MoveTreeNode({ move: 'h2h9' }, root)
    expect(capture).toMatchObject({ side: 'w', isCapture: true })
    expect(capture.moveId).toMatch(/^[a-z0-9]{8}$/)
    expect(capture.getFen()).toBe('rnbakabCr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C7/9/RNBAKABNR b')
    // The parent's board must stay as it was, since the other moves from that position are played
    // on it too.
    expect(root.board).toEqual(fenToBoard(START_FEN))
  })

  it('takes scores and candidates out of its comment', () => {
    const node = new MoveTreeNode({ comment: '#3,45,18# Good\n[%moves h2e2:30]' })
    expect(node).toMatchObject({
      comment: 'Good',
      scoreInfo: { depth: 18, score: { cp: 45 } },
      engineMoves: [{ move: 'h2e2', score: { cp: 30 } }],
    })
  })

  it('turns the scores of other programs, which are all from the first player', () => {
    // "[%eval]" speaks for red, while a node keeps the score for the player to move. After a move
    // by red it is therefore negated: 1.5 becomes -150 and mate -6 becomes 6. At the root and
    // after a move by black it stays. The "#3,45,18#" form is never turned, so 45 stays 45 after a
    // red move.
    const root = new MoveTreeNode({ fen: START_FEN, comment: '[%eval 1.5]' })
    const red = new MoveTreeNode({ move: 'h2e2', comment: '[%eval 1.5,20]' }, root)
    const black = new MoveTreeNode({ move: 'h9g7', comment: '[%eval #7]' }, red)
    const mated = new MoveTreeNode({ move: 'h0g2', comment: '[%eval #-6]' }, black)
    const own = new MoveTreeNode({ move: 'h0g2', comment: '#3,45,18#' }, black)
    const scores = [root, red, black, mated, own].map(({ scoreInfo }) => scoreInfo?.score)
    expect(scores).toEqual([{ cp: 150 }, { cp: -150 }, { mate: 7 }, { mate: 6 }, { cp: 45 }])
  })
})

describe('the lines of a tree', () => {
  it('go on with child 0 when the default names no child', () => {
    const root = treeOf('h2e2', 'b2e2 h9g7')
    root.defaultIndex = 5
    expect(root.getNext().move).toBe('h2e2')
    root.defaultIndex = 1
    expect(root.getLeaf().move).toBe('h9g7')
    // Stepping beyond either end returns the node itself, so a loop that waits for null would not
    // end.
    expect(root.getLeaf().getNext()).toBe(root.getLeaf())
    expect(root.getPrev()).toBe(root)
  })

  it('are walked in order', () => {
    const root = treeOf('h2e2 h9g7', 'h2e2 b9c7', 'b2e2')
    const postOrder = movesOf(MoveTreeNode.collectNodesPostOrder(root, true))
    // The root comes last and has no move, hence the blank at the end. Without the flag it is left
    // out, which gives 4 nodes instead of 5.
    expect(postOrder.join(' ')).toBe('h9g7 b9c7 h2e2 b2e2 ')
    expect(MoveTreeNode.collectNodesPostOrder(root)).toHaveLength(4)
    expect(root.countNodes()).toBe(5)
    expect(root.countSubtreeStats()).toEqual({ variants: 2, comments: 0 })
  })

  it('are found by position and move', () => {
    // Both lines end in the same position, but one ends with b2b4 and the other with h2e2. Only
    // position and move together tell the two nodes apart.
    const root = treeOf('h2e2 h9g7 b2b4', 'b2b4 h9g7 h2e2')
    const transposed = root.next[1].getLeaf()
    expect(root.findNodeByFenAndMove(root, transposed.getFen() ?? '', 'h2e2')).toBe(transposed)
    expect(root.findNodeByFenAndMove(root, START_FEN, '')).toBe(root)
    // The position sought is the one after the move, so the start position doesn't go with h2e2.
    expect(root.findNodeByFenAndMove(root, START_FEN, 'h2e2')).toBeNull()
  })

  // The main line belongs to a child, not to a rank: when C moves before A and B, a default of 1
  // has to become 2 to stay with B. A rank beyond the end means the last place, and a negative one
  // is refused without any change.
  it.each([
    { moved: 2, to: 0, main: 2, order: 'C A B', result: true },
    { moved: 2, to: 0, main: 1, order: 'C A B', result: true },
    { moved: 0, to: 9, main: 0, order: 'B C A', result: true },
    { moved: 0, to: -1, main: 1, order: 'A B C', result: false },
  ])('keep the main line when child $moved moves to $to', ({ moved, to, main, order, result }) => {
    const root = treeOf('a3a4', 'c3c4', 'e3e4')
    // A copy, because `root.next` is reordered and the children must still be found by their old
    // ranks.
    const children = [...root.next]
    for (const [index, child] of children.entries()) child.comment = 'ABC'.charAt(index)
    root.defaultIndex = main
    expect(children[0].moveToRank(children[moved].moveId, to)).toBe(result)
    expect(root.next.map((child) => child.comment).join(' ')).toBe(order)
    expect(root.getNext()).toBe(children[main])
  })
})

describe('the plain tree', () => {
  it('carries the position on its top only, wherever it starts', () => {
    const middle = treeOf('h2e2 h9g7').next[0]
    const plain = moveTreeToPlain(middle)
    expect(plain).toEqual({
      fen: middle.getFen(),
      move: 'h2e2',
      comment: '',
      defaultIndex: 0,
      next: [{ move: 'h9g7', comment: '', defaultIndex: 0, next: [] }],
    })
  })

  it('comes back with children in order below their parents', () => {
    const root = treeOf('h2e2 h9g7', 'h2e2 b9c7', 'b2e2')
    const copy = plainToMoveTree(moveTreeToPlain(root))
    expect(moveTreeToPlain(copy)).toEqual(moveTreeToPlain(root))
    // Plain data has no links to parents, so comparing it can't show whether they were restored.
    expect(copy.next[0].next[1].getRoot()).toBe(copy)
  })

  it('reads the letters that other programs use', () => {
    const fen = 'rheakaehr/9/9/9/9/9/9/9/9/RHEAKAEHR B - - 0 1'
    const root = plainToMoveTree({ fen, comment: '', next: [], defaultIndex: 0 })
    expect(root.board?.[1]).toBe(ChessPiece.BLACK_KNIGHT)
    // The board is counted row by row from black's side, nine squares each: 83 is 9 × 9 + 2, the
    // third square of the last row.
    expect(root.board?.[83]).toBe(ChessPiece.RED_BISHOP)
    expect(root.getFen()).toBe('rnbakabnr/9/9/9/9/9/9/9/9/RNBAKABNR b - - 0 1')
    expect(root.side).toBe('w')
  })

  it.each(['r - - 0 1', 'R - - 0 1', ''])(
    'takes "%s" behind the board as red to move',
    (fields) => {
      const root = plainToMoveTree({
        fen: `4k4/9/9/9/9/9/9/9/9/4K4 ${fields}`,
        comment: '',
        next: [],
        defaultIndex: 0,
      })
      expect(root.getFen()?.split(' ')[1]).toBe('w')
    },
  )
})

describe('the stored text', () => {
  it('keeps moves, comments and main lines, which come back as first children', () => {
    const root = treeOf('h2e2 h9g7 h0g2', 'h2e2 b9c7', 'b2e2')
    root.comment = 'start'
    root.next[0].next[1].comment = 'line\nbreak'
    root.next[0].defaultIndex = 1

    // Called on a leaf, yet the text holds the whole tree from the root.
    const text = root.getLeaf().serialize()
    const copy = MoveTreeNode.deserialize(text)
    expect(copy.comment).toBe('start')
    expect(movesOf(copy.next)).toEqual(['h2e2', 'b2e2'])
    // The text has no default index. The main move is written first instead, so b9c7 changes
    // places with h9g7.
    expect(movesOf(copy.next[0].next)).toEqual(['b9c7', 'h9g7'])
    expect(copy.next[0].next[0].comment).toBe('line\nbreak')
    expect(copy.serialize()).toBe(text)
  })
})

it('builds, stores and reads a game that is thousands of moves deep', () => {
  // A walk that calls itself for each move could run out of stack at this depth. Four moves take
  // both knights out and back, and 12,000 is a multiple of four, so the game ends in the start
  // position.
  const root = new MoveTreeNode({ fen: START_FEN })
  const shuffle = ['h0g2', 'h9g7', 'g2h0', 'g7h9']
  let node = root
  for (let ply = 0; ply < 12_000; ply++) {
    node = node.addChild(new MoveTreeNode({ move: shuffle[ply % 4] }, node))
  }
  const copy = MoveTreeNode.deserialize(root.serialize())
  expect(copy.countNodes()).toBe(12_001)
  expect(copy.getLeaf().getFen()).toBe(START_FEN)
})
