/*
 * Plays whole games through the public methods of `Xiangqi`, with the real rules, tree and storage
 * behind them; only the change handler and `console.warn` are sometimes replaced by mocks. Many
 * cases start from one small game with an alternative at its second move, because main line,
 * siblings, deletion and storing differ only where a tree branches. A shared check then compares
 * board, turn and last move with the current node, as these are separate fields that each step has
 * to refresh. The stored games make a round trip: one game writes its texts, a second one reads
 * them, and both are compared.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { ChessPiece } from '@/core/board/pieces'
import { fenToBoard, START_FEN } from '@/core/board/position'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { walkPreOrder } from '@/core/tree/treeWalk'
import { Xiangqi } from './xiangqi'

/** A game with an alternative at its second move: 1 h2e2, 2 h9g7 (or b9c7), 3 h0g2; it stands on 3. */
function gameWithVariation(): Xiangqi {
  // The order matters to the tests below: b9c7 is played first and stays child 0 of h2e2, while
  // h9g7 becomes child 1 and, being played later, the main line (`defaultIndex` 1).
  const game = new Xiangqi(`${START_FEN} moves h2e2 b9c7`)
  game.undoMove()
  game.makeMoveByString('h9g7')
  game.makeMoveByString('h0g2')
  return game
}

/** Whether board, side to move and last move are those of the current node. */
function expectToShowCurrentNode({ board, turn, lastMove, moveTree }: Xiangqi) {
  expect(board).toEqual(moveTree.board)
  // A node's side is the one that has just moved, so the turn is the other one. The root has no
  // move, but gets its side by the same rule.
  expect(turn).toBe(moveTree.side === 'w' ? 'b' : 'w')
  expect(lastMove).toEqual(moveTree.moveCord)
}

describe('a new game', () => {
  it.each(['h2e2 h9g7', 'h2e2h9g7', ' h2e2  h9g7 '])(
    'plays the moves %j behind its position',
    (moves) => {
      // `splitMoves` looks at the first word: with four letters the text is split at blanks,
      // otherwise it is cut into fours, so h2e2h9g7 gives two moves. The fields between position
      // and moves are dropped.
      const game = new Xiangqi(`${START_FEN} - - 0 1 moves ${moves}`)
      expect(game.getFullMoveList()).toEqual(['h2e2', 'h9g7'])
      expect(game.getFenWithFullMove('')).toBe(`${START_FEN} moves h2e2h9g7`)
    },
  )

  it('reads the letters of other programs', () => {
    const game = new Xiangqi('rheakaehr/9/9/9/9/9/9/9/9/RHEAKAEHR B')
    expect(game.getFen()).toBe('rnbakabnr/9/9/9/9/9/9/9/9/RNBAKABNR b')
  })

  it('keeps the moves before one that cannot be played', () => {
    const game = new Xiangqi()
    // e4 is empty, so `addMove` throws before it adds a node. h2e2 stays in the tree and h9g7 is
    // never tried.
    expect(() => game.newGame(`${START_FEN} moves h2e2 e4e5 h9g7`)).toThrow(
      'No piece at from position',
    )
    expect(game.moveTree.move).toBe('h2e2')
  })
})

describe('playing', () => {
  it('refuses what is no move and changes nothing', () => {
    const game = new Xiangqi()
    expect(() => game.makeMoveByString('h9g7')).toThrow('Piece does not belong to side to move')
    // A text that is no move becomes points off the board, where `getPiece` finds nothing; hence
    // the message about a missing piece and not about the text.
    expect(() => game.makeMoveByString('h2x9')).toThrow('No piece at from position')
    expect(game.getFen()).toBe(START_FEN)
    expect(game.moveTree.next).toEqual([])
  })

  it('reuses a move that was played before and makes it the main line', () => {
    const game = gameWithVariation()
    game.gotoStart()
    game.redoMove()
    const known = game.moveTree.next[0]
    // `addMove` finds the child with this move and adds none: there are still two children, and
    // `defaultIndex` goes from 1 to 0.
    game.makeMoveByString('b9c7')
    expect(game.moveTree).toBe(known)
    expect(known.parent).toMatchObject({ defaultIndex: 0, next: { length: 2 } })
    expectToShowCurrentNode(game)
  })

  it('tells the owner last, and which change was a new move', () => {
    const game = new Xiangqi()
    const seen: string[] = []
    game.onMoveTreeChange = (node, isNewMove) => {
      expectToShowCurrentNode(game)
      seen.push(`${node.move}${isNewMove ? ' played' : ''}`)
    }
    game.makeMoveByString('h2e2')
    game.undoMove()
    game.redoMove()
    // At the end of the line `redoMove` returns false before it notifies, so this call leaves no
    // entry below. The empty entry is the root, whose move is empty.
    game.redoMove()
    expect(seen).toEqual(['h2e2 played', '', 'h2e2'])
  })

  it('tells the owner once of a position with moves, however many: links bring thousands', () => {
    const game = new Xiangqi()
    const onChange = vi.fn()
    game.onMoveTreeChange = onChange
    game.newGame(`${START_FEN} moves h2e2 h9g7 h0g2`)
    // The moves in a position text go through `addMove`, which tells nobody; the one call comes
    // from `newGame`, without the flag for a played move.
    expect(onChange.mock.calls).toEqual([[game.moveTree]])
    expect(game.moveTree.move).toBe('h0g2')
  })

  it('starts a new tree when the board is edited, and leaves the old one as it was', () => {
    const game = new Xiangqi(`${START_FEN} moves h2e2`)
    const old = game.moveTree
    // A copy is needed here: if the edits did reach the old node's array, comparing that array
    // with itself would still pass.
    const before = old.board?.slice()
    game.setPiece([4, 5], ChessPiece.RED_ROOK)
    game.removePiece([4, 0])
    game.movePiece([0, 9], [0, 8])
    expect(old.board).toEqual(before)
    expect(game.moveTree.parent).toBeNull()
    // Points count from the top left, so [4, 0] is the black king's place and [0, 9] the red
    // rook's. Black stays to move, since editing doesn't change the turn.
    expect(game.moveTree.getFen()).toBe(
      'rnba1abnr/9/1c5c1/p1p1p1p1p/9/4R4/P1P1P1P1P/1C2C4/R8/1NBAKABNR b',
    )
    expect(game.lastMove).toBeNull()
  })
})

it('sends the engine the position of the last capture and the moves since', () => {
  const game = new Xiangqi(`${START_FEN} moves h2e2 h9g7 e2e6 a9a8`)
  const afterCapture = game.moveTree.getPrev().getFen()
  expect(game.getFenWithMove()).toBe(`${afterCapture} moves a9a8`)
  game.undoMove()
  // The current move is now the capture e2e6 itself, so the walk back stops at once and the
  // position goes out without moves. One step earlier there is no capture, and it reaches the
  // root.
  expect(game.getFenWithMove()).toBe(afterCapture)
  game.undoMove()
  expect(game.getFenWithMove()).toBe(`${START_FEN} moves h2e2 h9g7`)
})

it('sends the engine nothing before a move that a record holds against the rules', () => {
  // i9a5 is no rook's move, yet it gets into the tree, because `addMove` only checks whose piece
  // it is. `canFollow` refuses it later, and the position after it becomes the base.
  const game = new Xiangqi(`${START_FEN} moves h2e2 i9a5 h0g2 h9g7`)
  const afterIllegal = game.moveTree.parent?.parent?.getFen()
  expect(game.getFenWithMove()).toBe(`${afterIllegal} moves h0g2 h9g7`)
  // Black's king could be taken.
  const started = new Xiangqi('3k5/9/9/9/9/9/9/9/3R5/4K4 w moves e0f0')
  // The king's step e0f0 is within reach; it is the position before it that `canFollow` rejects,
  // as red's rook on d1 already attacks d9.
  expect(started.getFenWithMove()).toBe(started.getFen())
})

describe('going through a game', () => {
  let game: Xiangqi
  beforeEach(() => {
    game = gameWithVariation()
  })

  it('goes back and forth on the line that was played', () => {
    game.undoMove()
    game.undoMove()
    expectToShowCurrentNode(game)
    expect(game.moveTree.move).toBe('h2e2')
    expect(game.redoMove()).toBe(true)
    expect(game.moveTree.move).toBe('h9g7')
    game.gotoStart()
    expect(game.lastMove).toBeNull()
    game.restoreHistory()
    expect(game.moveTree.move).toBe('h0g2')
    expect(game.redoMove()).toBe(false)
  })

  it('jumps to a move of the list or its alternative, and no further', () => {
    const alternative = game.moveTree.getRoot().next[0].next[0]
    const deeper = alternative.addChild(new MoveTreeNode({ move: 'a0a1' }, alternative))
    const current = game.moveTree
    // `findOnLine` looks at the nodes of the current line and their siblings, not at the siblings'
    // children. An id it doesn't find leaves the current node in place.
    game.gotoHistoryByMoveId(deeper.moveId)
    expect(game.moveTree).toBe(current)
    game.gotoHistory({ moveId: alternative.moveId })
    expect(game.moveTree).toBe(alternative)
    expect(alternative.parent?.getNext()).toBe(alternative)
    expectToShowCurrentNode(game)
  })

  it('steps around the alternatives', () => {
    game.undoMove()
    // h9g7 is child 1 of 2, so a step forward gives 2 and wraps to 0; the step back gives -1 and
    // wraps to 1.
    game.gotoSibling()
    expect(game.moveTree.move).toBe('b9c7')
    game.gotoSibling(-1)
    expect(game.moveTree.move).toBe('h9g7')
  })

  it('goes on at a sibling, then at the parent, when the current move is deleted', () => {
    game.undoMove()
    game.deleteMove(game.moveTree)
    expect(game.moveTree.move).toBe('b9c7')
    game.deleteMove(game.moveTree)
    expect(game.moveTree.move).toBe('h2e2')
    expect(game.moveTree.getNext()).toBe(game.moveTree)
    expectToShowCurrentNode(game)
  })

  it('stays on its main line when an alternative before that is deleted', () => {
    game.undoMove()
    const { moveTree: main, turn } = game
    // Removing child 0 moves the main line from index 1 to 0. Going back and forth again shows
    // that `defaultIndex` followed the node and didn't keep its number.
    game.deleteMove(game.findSiblingByMoveId(main.getSiblingsWithoutSelf()[0].moveId))
    game.undoMove()
    game.redoMove()
    expect(game.moveTree).toBe(main)
    expect(game.turn).toBe(turn)
  })

  it('keeps its main line when an alternative behind that is deleted', () => {
    const opening = new Xiangqi()
    const root = opening.moveTree
    for (const move of ['h2e2', 'b2e2', 'c3c4']) {
      // All three moves are red's: without returning to the start, the second would be refused as
      // out of turn.
      opening.gotoStart()
      opening.makeMoveByString(move)
    }
    opening.gotoNode(root.next[1])
    opening.deleteMove(root.next[2])
    expect(root.getNext().move).toBe('b2e2')
  })

  it('lists the line through the current move with names and alternatives', () => {
    game.language = 'en-US'
    game.undoMove()
    // A recommendation belongs to the position before a move, so what is set on h2e2 appears in
    // the list beside h9g7.
    game.moveTree.getPrev().engineMoves = [{ move: 'b9c7', score: null }]
    expect(game.getMoveList()).toMatchObject([
      { chn_move_name: 'C2=5', variantInfo: null, recommendedMove: null },
      { chn_move_name: 'n8+7', variantInfo: { index: 1, total: 2 }, recommendedMove: 'b9c7' },
      { chn_move_name: 'N2+3', variantInfo: null },
    ])
    expect(game.getMoveListByTree(game.moveTree, false)[0]).not.toHaveProperty('chn_move_name')
  })

  it('lists a move that no piece can make by its text', () => {
    // The node is added directly, since `addMove` would throw at the empty point e5.
    game.moveTree.addChild(new MoveTreeNode({ move: 'e5e6' }, game.moveTree))
    expect(game.getMoveList().at(-1)?.chn_move_name).toBe('e5e6')
  })
})

describe('a stored game', () => {
  it.each([
    ['on a move', (game: Xiangqi) => game.undoMove()],
    ['at the start', (game: Xiangqi) => game.gotoStart()],
  ])('comes back %s with its moves and the turned board', (_, go) => {
    const game = gameWithVariation()
    game.boardView = { flipBoard: true, flipHorizontal: false }
    game.moveTree.comment = 'a plan'
    go(game)

    const copy = new Xiangqi()
    expect(copy.deserialize(game.serializeMoveTree(), game.serializeMoveTreePtr())).toBe(true)
    expect(copy.serializeMoveTreePtr()).toBe(game.serializeMoveTreePtr())
    expect(copy.serializeMoveTree()).toBe(game.serializeMoveTree())
    expect(copy.moveTree.getRoot().countNodes()).toBe(5)
    expectToShowCurrentNode(copy)
  })

  it('keeps the order of its alternatives, unless they are others by now', () => {
    const game = gameWithVariation()
    const alternatives = (root: MoveTreeNode) => root.next[0].next.map(({ move }) => move)
    const { order, ...text } = game.serializeMoveTreeParts()
    expect(order).toBeDefined()
    const copy = new Xiangqi()
    const ptr = game.serializeMoveTreePtr()
    copy.deserialize(JSON.stringify({ ...text, order }), ptr)
    expect(alternatives(copy.moveTree.getRoot())).toEqual(['b9c7', 'h9g7'])
    expect(copy.getFullMoveList()).toEqual(game.getFullMoveList())

    // The order names a9a8, which is no child here, so it isn't applied and the alternatives stay
    // as the text lists them, main line first.
    copy.deserialize(JSON.stringify({ ...text, order: { 1: 'b9c7 a9a8', 9: '', x: 3 } }), ptr)
    expect(alternatives(copy.moveTree.getRoot())).toEqual(['h9g7', 'b9c7'])
  })

  it('keeps its analysis, each score on its own move', () => {
    const game = gameWithVariation()
    const { parent } = game.moveTree
    game.moveTree.scoreInfo = { depth: 20, score: { cp: 31 }, scoreType: 'Elo' }
    for (const sibling of parent?.getSiblings() ?? []) {
      // The two siblings get different values, so a score that lands on the wrong one shows.
      sibling.scoreInfo = { depth: 18, score: { mate: sibling.move === 'h9g7' ? 3 : -2 } }
    }
    const copy = new Xiangqi()
    copy.deserialize(game.serializeMoveTree(), game.serializeMoveTreePtr())
    const scores = [...walkPreOrder(copy.moveTree.getRoot())].map(({ move, scoreInfo }) => [
      move,
      scoreInfo?.score,
    ])
    expect(scores).toEqual([
      ['', undefined],
      ['h2e2', undefined],
      ['b9c7', { mate: -2 }],
      ['h9g7', { mate: 3 }],
      ['h0g2', { cp: 31 }],
    ])
  })

  it('comes back to its place where moves have repeated the position', () => {
    const game = new Xiangqi()
    // The fifth move repeats the first, with the same board after it. Position and move then fit
    // two nodes, so the pointer also carries the path.
    for (const move of ['h0g2', 'h9g7', 'g2h0', 'g7h9', 'h0g2']) game.makeMoveByString(move)
    const ptr = game.serializeMoveTreePtr()
    const copy = new Xiangqi()
    copy.deserialize(game.serializeMoveTree(), ptr)
    expect(copy.moveTree.next).toEqual([])
    // Older pointers know no way to their node.
    copy.deserialize(
      game.serializeMoveTree(),
      JSON.stringify({ ...JSON.parse(ptr), path: undefined }),
    )
    // Without a path the search by position and move finds the first h0g2, directly below the
    // root.
    expect(copy.moveTree.parent?.parent).toBeNull()
  })

  it('with a pointer from elsewhere stands at its start', () => {
    const game = gameWithVariation()
    const ptr = JSON.stringify({ fen: '4k4/9/9/9/9/9/9/9/9/4K4 b', move: null })
    expect(game.deserialize(game.serializeMoveTree(), ptr)).toBe(true)
    expect(game.getFen()).toBe(START_FEN)
    expectToShowCurrentNode(game)
    expect(() => game.makeMoveByString('h2e2')).not.toThrow()
  })

  // Made here and not in a hook, because the table below needs its texts while the tests are being
  // collected.
  const stored = gameWithVariation()
  it.each([
    ['a tree that is no JSON', 'oops', stored.serializeMoveTreePtr()],
    ['a tree text without a game', '{"moveTree":"oops"}', stored.serializeMoveTreePtr()],
    ['a pointer that is no JSON', stored.serializeMoveTree(), 'oops'],
    ['a pointer without a move', stored.serializeMoveTree(), `{"fen":"${START_FEN}"}`],
  ])('is reported as unreadable with %s', (_, tree, ptr) => {
    vi.spyOn(console, 'warn').mockReturnValue()
    const game = gameWithVariation()
    const onChange = vi.fn()
    game.onMoveTreeChange = onChange
    expect(game.deserialize(tree, ptr)).toBe(false)
    expect(game.getFen()).toBe(START_FEN)
    expect(game.moveTree.next).toEqual([])
    // `newGame` notifies once, and `deserialize` once more after it.
    expect(onChange).toHaveBeenCalledTimes(2)
  })

  it('that is empty changes nothing', () => {
    const game = gameWithVariation()
    const current = game.moveTree
    // Undefined, unlike false, says that there was nothing to read.
    expect(game.deserialize('', '')).toBeUndefined()
    expect(game.moveTree).toBe(current)
  })
})

it('keeps the board of a game apart from the start position', () => {
  const game = new Xiangqi()
  game.makeMoveByString('h2e2')
  expect(game.moveTree.getRoot().board).toEqual(fenToBoard(START_FEN))
})
