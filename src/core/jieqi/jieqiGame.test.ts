/*
 * Drives whole games through JieqiGame: random ones that are written to a record and read back,
 * and short ones that test how identities are named, shared between lines and hidden from one
 * side. The helpers turn move names into squares and set up positions, and each case builds its
 * own game. Several cases depend on the order of their moves, because an identity named in one
 * line is kept after going back to the start.
 */
import { expect, it } from 'vitest'
import { randomJieqiDeal } from './deal'
import { formatJieqiFen, parseJieqiFen } from './fen'
import { JieqiGame, type SeenIdentities } from './jieqiGame'
import { jieqiGameFromTree, jieqiGameToTree } from './jieqiRecord'
import { isCoveredPiece, jieqiPieceSide } from './pieces'
import { jieqiPoolFromBoard } from './pool'
import { jieqiMoveName, jieqiSquareFromName } from './squares'

/**
 * One entry for each of the 90 squares. With nothing but zeros, each covered piece must be named
 * when it is first turned.
 */
const NOTHING_NAMED = new Uint8Array(90)
/**
 * A black identity is the red one plus 8, as with the rooks 2 and 10.
 */
const [RED_ROOK, RED_PAWN, BLACK_ROOK] = [2, 7, 10]

function play(game: JieqiGame, move: string, seen?: SeenIdentities) {
  // Only the first two characters count as a square name, so the whole move can stand for its own
  // first square.
  return game.play(jieqiSquareFromName(move), jieqiSquareFromName(move.slice(2)), seen)
}

function setUp(fen: string): JieqiGame {
  const { board, turn, pool } = parseJieqiFen(fen)
  return JieqiGame.setup({ board, turn, pool: pool ?? jieqiPoolFromBoard(board) })
}

/** Plays random moves with a step back now and then, so that variations grow; names what must be named. */
function playRandomly(game: JieqiGame, moves: number): JieqiGame {
  const pick = <T>(items: readonly T[]) => items[Math.floor(Math.random() * items.length)]
  for (let count = 0; count < moves; count++) {
    // The path includes the current node, so this may also stay in place. From an earlier node the
    // next move opens a variation or follows one that exists.
    if (Math.random() < 0.05) game.go(pick(game.path()))
    const { board } = game.current
    const choices = [...board.keys()].flatMap((from) =>
      game.targets(from).map((to) => ({ from, to })),
    )
    if (choices.length === 0) return game
    const { from, to } = pick(choices)
    const { reveal, capture } = game.required(from, to)
    const left = [...game.available(jieqiPieceSide(board[from])).entries()].filter(([, n]) => n > 0)
    // Where nothing is captured this list is meaningless, but then it isn't used. The two lists
    // belong to opposite sides, so naming both pieces can't use up the same identity twice.
    const taken = [...game.available(jieqiPieceSide(board[to])).entries()].filter(([, n]) => n > 0)
    game.play(from, to, {
      revealed: reveal ? pick(left)[0] : 0,
      captured: capture && Math.random() < 0.5 ? pick(taken)[0] : 0,
    })
    if (Math.random() < 0.1) game.current.comment = `note ${count}`
    if (Math.random() < 0.1) game.promote(game.current)
  }
  return game
}

/** All that a game holds, as one text. */
function describeGame(game: JieqiGame): string {
  // Node ids are left out, since they are drawn anew when a record is read.
  const nodes = [...game.nodes()].map((node) => [
    node.move && jieqiMoveName(node.move),
    node.comment,
    node.children.length,
    node.mainIndex,
    formatJieqiFen(node.board, node.turn, game.unknownPool(node)),
    node.hash,
  ])
  return JSON.stringify([nodes, [...game.identities], game.isSetup])
}

it.each([
  ['dealt at random', () => JieqiGame.standard()],
  ['dealt by hand', () => JieqiGame.standard({ identities: NOTHING_NAMED })],
  ['set up', () => setUp('x1xxkxx1x/9/1x5x1/x1x1x1x1x/9/3r5/X1X1X1X1X/1X5X1/9/XX1XKXXXX b')],
])('a game %s comes back from its record as it was', (_, begin) => {
  for (let round = 0; round < 8; round++) {
    const game = playRandomly(begin(), 300)
    // The trip through JSON shows that the record holds plain data only, with no typed arrays or
    // links between nodes.
    const { node, meta } = JSON.parse(JSON.stringify(jieqiGameToTree(game)))
    const read = jieqiGameFromTree(node, meta)
    expect(read.truncated).toBe(false)
    expect(describeGame(read.game)).toBe(describeGame(game))
  }
})

it('knows every identity of a dealt game, and still counts the hidden ones', () => {
  // A constant source makes the same deal each time.
  const game = JieqiGame.standard({ identities: randomJieqiDeal(() => 0) })
  const from = jieqiSquareFromName('a3')
  expect(game.required(from, jieqiSquareFromName('a4'))).toEqual({ reveal: false, capture: false })
  expect(game.availablePool().every((count) => count === 0)).toBe(true)
  const before = game.unknownPool()
  play(game, 'a3a4')
  // Knowing the deal doesn't count as having seen it: the pool shrinks only when the piece is
  // turned, and by that one identity.
  before[game.identity(from)] -= 1
  expect(game.unknownPool()).toEqual(before)
})

it('takes an identity that is named once for all lines, and refuses what cannot be', () => {
  const game = JieqiGame.standard({ identities: NOTHING_NAMED })
  const refusals: [string, SeenIdentities | undefined, string][] = [
    ['a3a5', { revealed: RED_PAWN }, 'Illegal Jieqi move'],
    ['a3a4', undefined, 'Missing revealed identity'],
    ['a3a4', { revealed: BLACK_ROOK }, 'Invalid identity or exhausted piece pool'],
    [
      'b2b9',
      { revealed: RED_ROOK, captured: RED_ROOK },
      'Invalid identity or exhausted piece pool',
    ],
  ]
  for (const [move, seen, message] of refusals) {
    expect(() => play(game, move, seen)).toThrow(message)
  }
  // A refused move must leave neither a node nor a name behind, which holds because play checks
  // everything before it writes.
  expect([game.root.children, game.identities]).toEqual([[], NOTHING_NAMED])

  const first = play(game, 'a3a4', { revealed: RED_ROOK })
  game.toStart()
  expect(() => play(game, 'a3a4', { revealed: RED_PAWN })).toThrow('Inconsistent identity')
  // The identity is known from the first line, so it needn't be named again, and the same move
  // gives back the existing node.
  expect(play(game, 'a3a4')).toBe(first)
  game.toStart()
  play(game, 'c3c4', { revealed: RED_ROOK })
  game.toStart()
  // a3 and c3 have used both red rooks, though in different lines, so a third is refused.
  expect(() => play(game, 'e3e4', { revealed: RED_ROOK })).toThrow('exhausted piece pool')
  expect(() => game.setIdentity(jieqiSquareFromName('a3'))).toThrow('already revealed')
  expect(() => game.setIdentity(jieqiSquareFromName('g3'), RED_ROOK)).toThrow(
    'Exhausted piece pool',
  )
})

it('shows a captured piece to whoever took it', () => {
  const game = JieqiGame.standard({ identities: NOTHING_NAMED })
  const square = jieqiSquareFromName('b9')
  play(game, 'b2b9', { revealed: RED_ROOK })
  expect(game.captures()).toMatchObject([{ ply: 1, side: 0, square, covered: true }])
  expect(isCoveredPiece(game.captures()[0].piece)).toBe(true)
  // Naming is still allowed after the capture, because no move has started from b9.
  game.setIdentity(square, BLACK_ROOK)
  const seenBy = (side: 0 | 8) => [
    game.captures(game.current, side)[0].piece === BLACK_ROOK,
    game.unknownPool(game.current, side)[BLACK_ROOK],
  ]
  // Red took the rook, so red sees one of the two black rooks as left; black still counts both.
  expect([seenBy(0), seenBy(8)]).toEqual([
    [true, 1],
    [false, 2],
  ])
})

/** Two rooks that walk their ranks round and round, where they give no check. */
function walkRooks(redFiles: string, blackFiles: string): JieqiGame {
  const game = setUp('3k5/9/9/r8/9/R8/9/9/9/4K4 w -')
  // Takes the files in a ring: with 'ab' the red rook plays a4b4, then b4a4.
  const step = (files: string, rank: number, turn: number) =>
    files[turn % files.length] + rank + files[(turn + 1) % files.length] + rank
  for (let turn = 0; game.status().kind === 'playing'; turn++) {
    play(game, step(redFiles, 4, turn))
    // Red's move may have ended the game already, and then black's would be refused.
    if (game.status().kind === 'playing') play(game, step(blackFiles, 6, turn))
  }
  return game
}

// With two files each, the start comes back at plies 4 and 8, its second and third time. Rounds of
// 7 and 5 files meet after 35 moves a side, so a third time would need 140 plies and the limit of
// 120 comes first.
it.each([
  // The third time, counted with the start.
  { red: 'ab', black: 'ab', kind: 'repetition', plies: 8 },
  // The two rounds meet only after 70 plies.
  { red: 'abcefgh', black: 'abcdf', kind: 'moveLimit', plies: 120 },
])('ends a game without progress by $kind', ({ red, black, kind, plies }) => {
  const game = walkRooks(red, black)
  expect([game.status(), game.current.ply]).toEqual([{ kind, winner: null }, plies])
  // It is red's turn in both rows, so the empty list comes from the end of the game and not from
  // the side to move.
  expect(game.targets(game.current.board.indexOf(RED_ROOK))).toEqual([])
})

it('keeps the main line and the place on the board when a line goes', () => {
  const game = JieqiGame.standard()
  // None of these gives check, whatever the piece turns out to be.
  const lines = ['a3a4', 'c3c4', 'g3g4'].map((move) => {
    game.toStart()
    return play(game, move)
  })
  play(game, 'e6e5')
  game.promote(game.current)
  // The main line is third at this point. Removing the first child must shift its index from 2 to
  // 1, or it would point past the end.
  game.remove(lines[0])
  expect(game.mainline()).toContain(lines[2])
  // This removes the main line with the current node below it, so the game steps back to the root
  // and the index is clamped to the one child left.
  game.remove(lines[2])
  expect([game.current, game.root.mainChild]).toEqual([game.root, lines[1]])
  expect(() => game.remove(game.root)).toThrow('Cannot remove Jieqi root')
})

it('cuts a record where its moves cannot be played', () => {
  const game = JieqiGame.standard()
  play(game, 'a3a4')
  const { node, meta } = jieqiGameToTree(game)
  // A covered pawn can't go from a3 to a9. The good move beside it must survive.
  node.next.push({ move: 'a3a9', comment: '', next: [], defaultIndex: 0 })
  const read = jieqiGameFromTree(node, meta)
  expect([read.truncated, read.game.root.children.length]).toEqual([true, 1])
  expect(() => jieqiGameFromTree({ ...node, fen: '9/9 w' })).toThrow('Not a Jieqi deal')
})
