/*
 * Checks that game records in text form are recognised, read and written without loss. The first
 * tests feed handwritten texts to `dataToNode` and `dataToInfo`, and most of them expect the same
 * three opening moves. The group on written formats plays random games, attaches awkward comments
 * and fields, writes them and reads them back; its games and its random source are shared by its
 * tests. The last test damages sample records and asks only that reading them ends in a usable
 * game or in none.
 */
import { describe, expect, it, test, vi } from 'vitest'
import { exportMoveListText } from '@/core/formats/moveListText'
import { SUPPORTED_LANGUAGES } from '@/core/languages'
import { MOST_MOVES, TooManyMovesError } from '@/core/tree/gameSize'
import { plainToMoveTree } from '@/core/tree/moveTreeNode'
import type { PlainMoveNode } from '@/core/types'
import { mutateText, startRandom } from '../../../../tests/support/mutate'
import { playRandomGame } from '../../../../tests/support/randomGame'
import type { KestruneInfo } from '../info'
import { nodeList2moveList, nodeToNodeList, stepListToNode } from '../notation/moveLists'
import { defaultFen, fenChangePlayer } from '../position/position'
import { nodeToData_DHJHtmlXQ } from './dhjHtmlXq'
import { nodeToData_DhtmlXQ } from './dhtmlXq'
import { nodeToData_PFC, turn_PFC } from './pfc'
import { moveListToData_PGN } from './pgn'
import { moveListToText } from './plainText'
import { moveListToData_QQ } from './qq'
import { dataToInfo, dataToNode, isDataHasBook } from './recordText'

const blackFirst = fenChangePlayer(defaultFen)
/**
 * The same moves as 炮二平五 马8进7 马二进三, written as squares.
 */
const opening = ['h2e2', 'h9g7', 'h0g2']

/**
 * Holds what could mislead a reader: brackets and quotes inside tags, an empty tag, a line like a
 * tag inside a comment, a variation across two lines, and a move behind the result, which must not
 * count.
 */
const pgn = `[Game "Chinese Chess"]
[Event "第一届[业余]赛 {甲}"]
[Red "张 "三""]
[Black ""]
[Result "1-0"]

{红先} 1. 炮二平五 {看 0.5 分
[Red "李四"] 1-0} 马8进7 (2. 马二进一
 马2进3) {好}{很好}
2. 马二进三 1-0 车9平8`

const playOk = `RED 张三;1500
BLACK 李四;1600
RESULT 1-0
DATE 2021-05-03 12:00:00
EVENT 友谊赛;甲组
START{
1. C2.5 H8+7
2. H2+3
}`

/** The start position without red's left rook. */
const shiJia = `148 150 152 154 156 165 171 197 203 0 204 198 202 199 201 200 \
100 102 104 106 108 85 91 53 59 52 60 54 58 55 57 56
+R Moves 7C-4C 7J-6h 7A-6K 7A-6C Ends good CommentsEnd`

/**
 * The first entry of the node list is the start position, so it is dropped. No game gives null,
 * while a position without moves gives an empty string.
 */
function read(text: string, format?: string): string | null {
  const tree = dataToNode(text, format)
  return tree && nodeToNodeList(tree).slice(1).join(' ')
}

it.each([
  ['DhtmlXQ', nodeToData_DhtmlXQ],
  ['DHJHtmlXQ', nodeToData_DHJHtmlXQ],
])('tells a record in %s that breaks off from a whole one', (form, write) => {
  const whole = write(stepListToNode(defaultFen, opening), {})
  const [withoutEnd] = whole.split(`[/${form}]`, 1)
  const isCut = (text: string) => Boolean(dataToNode(text)?.isCut)
  // The first text loses the last character of its last field's closing mark; the second ends in a
  // mark just begun, such as "[Dhtm".
  const broken = [withoutEnd.trim().slice(0, -1), `${withoutEnd}[${form.slice(0, 4)}`]
  expect(broken.map(isCut)).toEqual([true, true])
  // A missing end of the whole record is no cut as long as the last field is closed. "[来自论坛"
  // doesn't count as a begun mark either, because `\w` matches no Chinese characters.
  expect([whole, withoutEnd, `${withoutEnd}[来自论坛`].map(isCut)).toEqual([false, false, false])
})

describe('a pasted text', () => {
  const board = defaultFen.split(' ', 1)[0]

  it.each([
    ['a PGN', pgn],
    ['a PlayOK game', playOk],
    ['Chinese moves under a date', '2021-05-03\n1. 炮二平五 马8进7\n2. 马二进三'],
    ['ICCS moves under a date', '2025-12-01\n1. H2-E2 H9-G7 2. H0-G2'],
    ['WXF moves under a date', '2025-12-01 1. C2.5 H8+7 2. H2+3'],
    ['the result in front', '张三 1-0 李四 1. 炮二平五 马8进7 2. 马二进三 红胜'],
    ['moves copied in English', '1. C2=5 n8+7\r\n2. N2+3 \r\n'],
    ['coordinate moves behind their position', `${defaultFen} moves h2e2 h9g7 h0g2`],
    ['tags in single quotes', "[Game 'Chinese Chess']\n[Format 'ICCS']\n1. H2-E2 H9-G7 2. H0-G2"],
    ['a PGN that names no notation', '[Game "Chinese Chess"]\n1. H2-E2 H9-G7 2. H0-G2'],
    ['a title that names moves', '炮二平五对马8进7\n1. 炮二平五 马8进7 2. 马二进三'],
    ['a title before moves without numbers', '中炮进七兵对屏风马 炮二平五 马8进7 马二进三'],
    ['a number for each move', '1. 炮二平五 1. 马8进7 2. 马二进三'],
    ['praise that runs on', '炮二平五好棋 马8进7 马二进三红优'],
    ['praise in moves written alike', '炮二平五好棋 马八进七 马二进三'],
    ['moves with their sides', '红炮二平五黑马8进7红马二进三'],
    ['a game in full-width parentheses', '（炮二平五 马8进7 马二进三）'],
    ['a variation behind the game', '炮二平五 马8进7 马二进三\n变化: 1. 炮二平五 炮8平5'],
    ['two games', `[Game "Chinese Chess"]\n1. 炮二平五 马8进7 2. 马二进三 *\n${pgn}`],
  ])('gives its moves: %s', (_, text) => {
    expect(read(text)).toBe(opening.join(' '))
    expect(isDataHasBook(text)).toBe(true)
  })

  // Numbers and results touch the moves here. Red counts files from its right, so 三 is the g-file
  // and 二 the h-file, and 车三平二 from rank 2 is g2h2.
  it.each([
    ['1、兵七进一、卒7进1、2、马八进七', 'c3c4 g6g5 b0c2'],
    ['4k4/9/9/9/9/9/9/6R2/9/3K5 w 31. 车三平二红胜', 'g2h2'],
  ])('keeps the moves beside its numbers and result: %s', (text, moves) => {
    expect(read(text)).toBe(moves)
  })

  // Missing fields are filled up: a bare board gets "w - - 0 1". Counters that are given, such as
  // "3 7", must survive.
  it.each([
    ['whole', `局面 ${board} b - - 3 7 !`, `${board} b - - 3 7`],
    ['with a side', `${board} b`, `${board} b - - 0 1`],
    ['with a capital side', `${board} B`, `${board} b - - 0 1`],
    ['with tabs', `${board}\tb`, `${board} b - - 0 1`],
    ['alone', board, `${board} w - - 0 1`],
  ])('may be a position %s', (_, text, fen) => {
    expect(dataToNode(text)).toEqual({ fen, comment: '', next: [], defaultIndex: 0 })
  })

  it.each(['', 'see a1b2 for more', 'the Chinese version of 9/9/9'])(
    'is refused when it holds no game: "%s"',
    (text) => {
      const onFailure = vi.fn()
      expect(dataToNode(text, 'auto', onFailure)).toBeNull()
      expect(dataToInfo(text, 'auto', onFailure)).toEqual({})
      // Both readers share the callback and each calls it at most once, so two calls mean that
      // neither failed silently.
      expect(onFailure).toHaveBeenCalledTimes(2)
    },
  )
})

// The expectation covers only the result; a pattern that backtracks over the 400,000 characters
// would show as a very slow test.
test('a long line that never ends its bracket holds nobody up', () => {
  expect(dataToNode('['.padEnd(400_000, 'a'))).toBeNull()
})

// Each text repeats one move, so only the count matters. In the QQ group "2 1 2 4" is rank 2,
// column 1 to rank 2, column 4; columns count from the i-file as 0, which makes it h2e2.
test.each([
  ['DhtmlXQ', '[DhtmlXQ_movelist]', '7747'],
  ['markup', '<n version="2">', '<n m="h2e2">'],
  ['QQ', '', '25 32 1 2 1 2 4 0 1 0 '],
])('a game of more moves than can be opened is refused: %s', (_, beginning, move) => {
  const write = (count: number) => beginning + move.repeat(count)
  expect(dataToNode(write(MOST_MOVES))?.next).toHaveLength(1)
  // `dataToNode` turns only an `IllegalMoveError` into null, so this error has to reach the
  // caller.
  expect(() => dataToNode(write(MOST_MOVES + 1))).toThrow(TooManyMovesError)
})

test('comments keep their words and their moves', () => {
  const tree = dataToNode(pgn)
  expect(tree?.comment).toBe('红先')
  expect(tree?.next[0].comment).toBe('看 0.5 分\n[Red "李四"] 1-0')
  // Both comments stand behind the variation but belong to the main line's second move, and they
  // are joined by a line break.
  expect(tree?.next[0].next[0].comment).toBe('好\n很好')
})

test('players and event come along', () => {
  // The empty Black tag leaves no key at all, and the quotes inside the Red tag are kept.
  expect(dataToInfo(pgn)).toEqual({ event: '第一届[业余]赛 {甲}', red: '张 "三"', result: '1-0' })
  // A semicolon parts the fields of a line, and the time behind the date is dropped.
  expect(dataToInfo(playOk)).toEqual({
    red: '张三',
    redrating: '1500',
    black: '李四',
    blackrating: '1600',
    result: '1-0',
    date: '2021-05-03',
    event: '友谊赛',
    group: '甲组',
  })
  // The clock in brackets behind the move must not replace the player's name from the tag.
  const withClock = '[Event "E"]\n[Red "A"]\n1. 炮二平五 [Red 0:05]'
  expect(dataToInfo(withClock)).toEqual({ event: 'E', red: 'A' })
})

test('a comment about a "Chinese version" makes no markup record of a PGN', () => {
  const text = '[Game "Chinese Chess"]\n[Red "A"]\n1. 炮二平五 {Chinese version}'
  expect([read(text), dataToInfo(text)]).toEqual(['h2e2', { red: 'A' }])
})

test('a PlayOK game may start from a position of its own', () => {
  // The position stands before "START{" and names red's side as "r". Black counts files from its
  // own right, so its file 4 is the d-file and K4+1 is d9d8.
  const text = 'RED A\nFEN 3k5/9/9/9/9/9/9/9/4R4/4K4 r\nSTART{ 1. R5+1 K4+1 }'
  expect(read(text)).toBe('e1e2 d9d8')
})

test('ShiJia records bring their own position; squares off the board are dropped', () => {
  const tree = dataToNode(shiJia)
  expect(tree?.fen).toBe('rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/1NBAKABNR w - - 0 1')
  // Letters A to J are ranks 0 to 9, as 7C-4C for h2e2 shows. K in 7A-6K lies beyond them, so that
  // move is left out and 7A-6C still follows as h0g2.
  expect(read(shiJia)).toBe(opening.join(' '))
})

describe('a line whose side or board was recorded wrongly', () => {
  // No position is given, so only the dots, the side's name, the digits or the squares tell that
  // black begins: 8进7 has Arabic digits where red's 二平五 has Chinese ones.
  it.each([
    '1. …… 马8进7 2. 炮二平五',
    '马8进7 炮二平五',
    '黑马8进7红炮二平五',
    '1. ... H8+7 2. C2.5',
    'H9-G7 H2-E2',
  ])('is read with black to begin where its writing tells: %s', (text) =>
    expect([dataToNode(text)?.fen, read(text)]).toEqual([blackFirst, 'h9g7 h2e2']),
  )

  it('is read on the turned board', () => {
    // Red's pieces stand on top, so each square is turned by half a circle: B7-E7 becomes h2e2 and
    // B0-C2 becomes h9g7.
    const text =
      'RNBAKABNR/9/1C5C1/P1P1P1P1P/9/9/p1p1p1p1p/1c5c1/9/rnbakabnr w 1. B7-E7 B0-C2 2. E6-E5'
    expect(read(text)).toBe('h2e2 h9g7 e3e4')
  })
})

describe('every written format', () => {
  const quoted = stepListToNode('3k5/9/9/9/9/9/9/9/4R4/4K4 w - - 0 1', ['e1e2'], ['（S）'])
  // The first name in this list is the position itself, which is why `moveListToText` below gets
  // an empty position and a later test cuts the entry off.
  const quotedNames = nodeList2moveList(nodeToNodeList(quoted))
  // Whole records in many forms serve as comments and titles, so that their marks compete with
  // those of the record around them.
  const quotes = [
    quoted.fen ?? '',
    pgn,
    playOk,
    shiJia,
    moveListToText(quotedNames, '', ['（S）', 'a'], { title: 'T' }, '1-0'),
    moveListToData_QQ(opening),
    nodeToData_PFC(quoted, { title: 'T' }, '1'),
    nodeToData_DhtmlXQ(quoted, { title: 'T' }),
    nodeToData_DHJHtmlXQ(quoted, { title: 'T' }),
  ]
  const awkwardTexts = [
    ...quotes,
    '',
    'a "b" <c> & d',
    '{x} [y] (z)',
    'a } b',
    '1-0 炮二平五\n2. h2e2',
    '$& $1',
    '好。',
  ]
  const info: KestruneInfo = {
    title: '[炮二平五] "的" 魅力',
    red: "O'Neil; 1-0",
    result: '1-0',
    date: '2021-05-03',
  }
  const random = startRandom()
  const starts = [defaultFen, '3k5/4P4/9/9/9/9/p8/9/4C4/4K1R2 b - - 0 12']
  // Length 0 gives a record without moves, and up to 40 moves bring numbers of two digits. The
  // second start has black to move at number 12. Each game has one comment more than moves, the
  // first for the start.
  const games = starts.flatMap((start) =>
    [0, 1, 2, 3, 40].map((length) => {
      const { moves } = playRandomGame(start, length, random)
      const comments = [start, ...moves].map(() => awkwardTexts[random(awkwardTexts.length)])
      return { start, moves, comments, tree: stepListToNode(start, moves, comments) }
    }),
  )

  it.each(['iccs', 'wxf', 'chinese'])('reads back: PGN in %s', (notation) => {
    for (const { start, moves, comments, tree } of games) {
      const names = nodeList2moveList([start, ...moves], start, notation)
      const text = moveListToData_PGN(names, start, comments, info, '1-0')
      expect(withoutLoneBraces(dataToNode(text)), text).toEqual(withoutLoneBraces(tree))
      expect(dataToInfo(text), text).toEqual(info)
    }
  })

  it('reads back: PGN with a quoted word in brackets', () => {
    const text = moveListToData_PGN(['炮二平五'], defaultFen, [], { title: '["橘中秘"] 1' }, '*')
    // A quote right before a bracket would look like the end of the tag, so the writer makes it
    // full-width and the title comes back with that one character changed.
    expect(dataToInfo(text)).toEqual({ title: '["橘中秘”] 1' })
    expect(dataToNode(text)).toEqual(stepListToNode(defaultFen, ['h2e2']))
  })

  it('reads back: the text for people', () => {
    for (const { start, moves, comments, tree } of games) {
      const names = nodeList2moveList([start, ...moves], start)
      const text = moveListToText(names, start, comments, info, '1-0')
      expect(dataToNode(text), text).toEqual(tree)
      expect(dataToInfo(text), text).toEqual(info)
    }
  })

  it.each(SUPPORTED_LANGUAGES)('reads back: the list of moves to pass on in %s', (language) => {
    // The second position has three pawns of each side on the c-file and two on the g-file, so the
    // file alone can't name a pawn.
    for (const start of [defaultFen, '3k5/9/2P3P2/2P3P2/2P6/2p6/2p3p2/2p3p2/9/4K4 b - - 0 1']) {
      const { moves } = playRandomGame(start, 30, random)
      const node = plainToMoveTree(stepListToNode(start, moves))
      expect(read(exportMoveListText(node, { language, origin: 'x' }))).toBe(moves.join(' '))
    }
  })

  it('reads back: DhtmlXQ', () => {
    for (const { tree } of games) {
      const text = nodeToData_DhtmlXQ(tree, info)
      expect(dataToNode(text), text).toEqual(tree)
    }
  })

  it('reads back: markup', () => {
    for (const { tree } of games) {
      // Adds a branch and makes it the default one. This changes the trees shared by the group, so
      // tests that expect only the main line must run before this one.
      tree.next.push({ move: 'e0e1', comment: 'B', next: [], defaultIndex: 0 })
      tree.defaultIndex = tree.next.length - 1
      const text = nodeToData_PFC(tree, info, '1')
      expect(dataToNode(text), text).toEqual(tree)
      expect(dataToInfo(text), text).toEqual(info)
      expect(turn_PFC(text)).toBe(nodeToData_PFC(tree, info, '1', true))
    }
  })

  it('is told by its own marks, not by those of a title', () => {
    for (const quote of quotes) {
      // A title takes one line, so line breaks become spaces.
      const title = quote.replace(/\s+/g, ' ')
      for (const write of [moveListToData_PGN, moveListToText]) {
        const text = write(quotedNames.slice(1), defaultFen, [], { title }, '*')
        // Only the position is compared. Were the quoted record taken for the text's own, its
        // endgame would appear here instead of the usual start.
        expect(dataToNode(text)?.fen, text).toBe(defaultFen)
      }
    }
  })

  it('reads back: QQ', () => {
    const { moves } = playRandomGame(defaultFen, 120, random)
    expect(read(moveListToData_QQ(moves))).toBe(moves.join(' '))
    // Mirrored columns count from the a-file, but the reader still counts from the i-file: h is
    // written as 7 and read as b.
    expect(read(moveListToData_QQ(['h2e2', 'h9g7'], true))).toBe('b2e2 b9c7')
  })
})

/** The PGN writer puts full-width braces for those without a partner. */
function withoutLoneBraces(tree: PlainMoveNode | null): string {
  // Applied to both sides of a comparison, as a full-width brace can't be told from a replaced
  // one. A missing tree becomes "null" and still fails.
  return JSON.stringify(tree).replaceAll('｝', '}')
}

test('a PGN is laid out in numbered pairs, which comments break', () => {
  // Black moves first at number 12, so red's next move is 13. The comment "x" follows that move
  // and breaks the pair, so 13 is written again with dots in red's place.
  const fen = fenChangePlayer(defaultFen).replace(/1$/, '12')
  const moves = ['H9-G7', 'H2-E2', 'B9-C7', 'H0-G2']
  expect(moveListToData_PGN(moves, fen, ['S', '', 'x'], { redteam: 'T' }, '*')).toBe(
    `[Game "Chinese Chess"]
[RedTeam "T"]
[FEN "${fen}"]
[Format "ICCS"]
{S}
 12. ..... H9-G7
 13. H2-E2
{x}
 13. ..... B9-C7
 14. H0-G2 *`,
  )
})

test.each([
  ['rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w', undefined],
  ['4k4/9/9/9/9/9/9/9/9/4K4 b', '4k4/9/9/9/9/9/9/9/9/4K4 b - - 0 1'],
  ['4k4/9/9/9/9/9/9/9/9/4K4 b - - 3 7', '4k4/9/9/9/9/9/9/9/9/4K4 b - - 3 7'],
])('a record that starts from "%s" names the position: %s', (start, named) => {
  for (const write of [moveListToData_PGN, moveListToText]) {
    // Finds ten rows joined by nine slashes and the rest of the position up to a quote or line
    // end. The usual start must not be written at all.
    expect(/\w+(\/\w+){9}[^"\n]*/.exec(write([], start, [], {}, ''))?.[0]).toBe(named)
  }
})

test('a damaged record gives a game that can be opened, or none', () => {
  const game = stepListToNode(defaultFen, opening, ['S', 'A'])
  const info: KestruneInfo = { title: 'T', result: '1-0' }
  const names = nodeList2moveList([defaultFen, ...opening])
  const samples = [
    pgn,
    playOk,
    shiJia,
    moveListToText(names, defaultFen, ['S'], info, '1-0'),
    moveListToData_PGN(names, fenChangePlayer(defaultFen), ['S', 'A'], info, '1-0'),
    moveListToData_QQ(opening),
    nodeToData_PFC(game, info, '1'),
    nodeToData_DhtmlXQ(game, info),
    nodeToData_DHJHtmlXQ(game, info),
  ]
  mutateText(samples, (text) => {
    const tree = dataToNode(text)
    // There is no expectation here: a tree that can't be opened throws and so fails the test.
    if (tree) plainToMoveTree(tree)
    for (const value of Object.values(dataToInfo(text))) expect(value).toBeTypeOf('string')
  })
})
