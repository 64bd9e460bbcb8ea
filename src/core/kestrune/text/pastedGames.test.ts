/*
 * Pastes game texts in many writings into readTextRecords and checks what comes out. The helper
 * read turns the result into one line per game through show, so a single expected string covers
 * start position, notes, moves and a move that failed. Many cases share one opening of five moves,
 * whose squares are split into first to fifth for the later expectations. Tests about info, titles
 * and quoted errors look at the result or the thrown error itself.
 */
import { expect, it } from 'vitest'
import { readTextRecords } from '@/core/formats/readRecordFile'
import type { PlainMoveNode } from '@/core/types'
import { defaultFen } from '../position/position'

/** Five moves that everybody plays, in the writings below. */
const OPENING = 'h2e2 h9g7 h0g2 i9h9 i0h0'

/** A line of moves, each with its note, and the one that couldn't be played. */
function show({ comment, next, fen, unplayed }: PlainMoveNode): string {
  const parts = [fen === defaultFen ? '' : (fen ?? ''), comment && `{${comment}}`]
  // Follows the first continuation, not defaultIndex, so further variations in a tree would not
  // show up in the line.
  for (let node = next.at(0); node; node = node.next.at(0)) {
    parts.push((node.move ?? '') + (node.comment && `{${node.comment}}`))
  }
  if (unplayed) parts.push(`✗ ${unplayed}`)
  return parts.filter(Boolean).join(' ')
}

/**
 * Gives an empty list when no record is found, but "nothing" for a found game without a node, so
 * the two look different in a failed test.
 */
function read(text: string): string[] {
  const found = readTextRecords(text)
  if (!found) return []
  const nodes = found.type === 'game' ? [found.node] : found.book.books.map(({ node }) => node)
  return nodes.map((node) => (node ? show(node) : 'nothing'))
}

it.each([
  ['1、炮二平五，马8进7；2、马二进三，车9平8；3、车一平二。'],
  ['１．炮二平五　马８进７　２．马二进三　车９平８　３．车一平二'],
  ['①炮二平五 马8进7 ②马二进三 车9平8 ③车一平二'],
  ['一、炮二平五 马8进7 二、马二进三 车9平8 三、车一平二'],
  ['第1回合 炮二平五 马8进7 第2回合 马二进三 车9平8 第3回合 车一平二'],
  ['1 炮二平五 马8进7\n2 马二进三 车9平8\n3 车一平二'],
  ['1.炮二平五 2.马8进7 3.马二进三 4.车9平8 5.车一平二'],
  ['炮二平五马8进7马二进三车9平8车一平二'],
  ['砲二平五\t馬8進7\t00:12\t00:15\n馬二進三\t車9平8\t00:20\t00:30\n車一平二'],
  ['红：炮二平五\n黑：马8进7\n红：马二进三\n黑：车9平8\n红：车一平二'],
  ['红走炮二平五，黑应马8进7，红再走马二进三，黑车9平8，红车一平二。'],
  ['1. 炮二平五! 马8进7? 2. 马二进三!? 车9平8 3. 车一平二 （红胜）'],
  ['2021-05-03 许银川（广东） 1-0 吕钦（广东）\n炮二平五 马8进7 马二进三 车9平8 车一平二 1-0'],
  ['象棋开局：1.炮二平五 马8进7 2.马二进三 车9平8 3.车一平二'],
  ['1. C2=5 n8+7 2. N2+3 r9=8 3. R1=2'],
  ['1. C2.5 H8+7 2. H2+3 R9.8 3. R1.2 (3. P7+1 P7+1) 1-0'],
  ['1 . C2.5 H8+7 2 . H2+3 R9.8 3 . R1.2'],
  ['1. h2e2 h9g7 2. h0g2 i9h9 3. i0h0'],
  ['1.H2E2 H9G7 2.H0G2 I9H9 3.I0H0'],
  ['1. P2-5 M8.7 2. M2.3 X9-8 3. X1-2'],
  ['1. 炮 二 平 五 马 8 进 7 2. 马 二 进 三 车 9 平 8 3. 车 一 平 二'],
  ['1. 炮二平五 (马8进7) 2. 马二进三 (车9平8) 3. 车一平二'],
  ['炮二平五<br>马8进7<br>马二进三&nbsp;车9平8<br>车一平二'],
  [
    '甲 14:02:33\n炮二平五\n乙 14:02:40\n马8进7\n甲 14:03:02\n马二进三\n乙: 车9平8\n[14:05] 甲: 车一平二',
  ],
  [
    ['C2=5', 'h8+7', 'H2+3', 'r9=8', 'R1=2']
      .map((move, index) => `5/3/21, 2:0${index} PM - ${index % 2 ? 'Lin Yue' : 'Zhao'}: ${move}`)
      .join('\n'),
  ],
  // What programs write behind the moves.
  ['1. 炮二平五 $1 马8进7 $1 2. 马二进三 $1 车9平8 $2 3. 车一平二 $1'],
  ['炮二平五 +0.32/18 马8进7 -1 马二进三 0.01 车9平8 0:01 车一平二 0:01'],
  ['1\t炮二平五\t5\t马8进7\t1\n2\t马二进三\t12\t车9平8\t1\n3\t车一平二\t1'],
  [
    '[Result "1-0"]\n1. 炮二平五 [Red 0:05] 马8进7 [Black 0:04] 2. 马二进三 [Red 0:09] 车9平8 3. 车一平二\n[Result "1-0"]',
  ],
  // A misprint in a number or in one side's way to write.
  ['1. 炮二平五 马8进7 1. 马二进三 车9平8 3. 车一平二'],
  ['1. 炮二平五 马八进七 2. 马二进三 车9平8 3. 车一平二'],
])('reads the moves of %j', (text) => {
  // One string without braces or ✗ is expected, so a clock time, score or title that ended up in a
  // note fails the case, as does a text split into two games.
  expect(read(text)).toEqual([OPENING])
})

const [first, second, third, fourth, fifth] = OPENING.split(' ')

// Each text goes on behind 车9平8, the fourth move. In the first case 车一平二 becomes i0h0, and the
// next line becomes its note although 兵三进一 in it reads like a move. The dots behind "3." stand for
// red's half of the turn, so 马2进3 follows as b9c7.
it.each([
  [
    'behind half a turn',
    '3. 车一平二\n红方此着正确，若走兵三进一则落后手。\n3. …… 马2进3',
    `${fifth}{红方此着正确，若走兵三进一则落后手。} b9c7`,
  ],
  [
    'behind a turn',
    '3. 车一平二 马2进3\n黑如改走炮2平5，则兵七进一，红优。\n4. 兵七进一',
    `${fifth} b9c7{黑如改走炮2平5，则兵七进一，红优。} c3c4`,
  ],
  [
    'in the middle of a line',
    '3. 车一平二 稳健，避免了 炮8进4 的变化。 马2进3 4. 兵七进一',
    `${fifth}{稳健，避免了 炮8进4 的变化。} b9c7 c3c4`,
  ],
  [
    'that begins with a move',
    '3. 车一平二\n兵七进一也可以，以下卒7进1 马八进七 双方对峙。\n马2进3',
    `${fifth}{兵七进一也可以，以下卒7进1 马八进七 双方对峙。} b9c7`,
  ],
  [
    'with numbers of its own',
    '3. 车一平二 马2进3\n如改走3.兵七进一 车8进4 4.马八进七 卒7进1，均势。\n4. 兵七进一',
    `${fifth} b9c7{如改走3.兵七进一 车8进4 4.马八进七 卒7进1，均势。} c3c4`,
  ],
  [
    'in parentheses and brackets',
    '3. 车一平二（正着，若兵三进一则缓） 马2进3 [黑方先手]',
    `${fifth}{正着，若兵三进一则缓} b9c7{黑方先手}`,
  ],
  [
    'in a game without numbers',
    '车一平二\n若走兵三进一则落后手\n马2进3\n兵七进一好棋 卒7进1',
    `${fifth}{若走兵三进一则落后手} b9c7 c3c4{好棋} g6g5`,
  ],
  [
    'that answers the last move otherwise',
    '3. 车一平二 马2进3\n变着：3. …… 炮8进4 4. 兵三进一\n4. 兵七进一',
    `${fifth} b9c7{变着：3. …… 炮8进4 4. 兵三进一} c3c4`,
  ],
  [
    'that answers an earlier move otherwise',
    '3. 车一平二 马2进3\n变着一：\n2. …… 马2进3 3. 车一平二\n变着二：1. 兵七进一 卒7进1',
    `${fifth} b9c7{变着一：\n2. …… 马2进3 3. 车一平二\n变着二：1. 兵七进一 卒7进1}`,
  ],
  [
    'in a language with blanks',
    '3. 车一平二 马2进3\nI think C2=5 was strong.',
    `${fifth} b9c7{I think C2=5 was strong.}`,
  ],
  [
    'that lists another variation',
    '（1）3. 车一平二 马2进3 4. 兵七进一\n（2）3. 马八进七 马2进3 4. 车一平二',
    `${fifth} b9c7 c3c4{3. 马八进七 马2进3 4. 车一平二}`,
  ],
  [
    'at the end',
    '3. 车一平二 马2进3\n至此红方先手，以下可马八进七，再车九进一。',
    `${fifth} b9c7{至此红方先手，以下可马八进七，再车九进一。}`,
  ],
])('takes a remark for a note: %s', (_, text, line) => {
  const beginning = '1. 炮二平五 马8进7 2. 马二进三 车9平8 '
  expect(read(beginning + text)).toEqual([`${first} ${second} ${third} ${fourth} ${line}`])
})

it('takes moves in another notation for a remark where they are few', () => {
  const remark = '以下红方可走炮二平五，再车一平二。'
  expect(read(`1. C2=5 h8+7 2. H2+3 r9=8 3. R1=2\n${remark}`)).toEqual([`${OPENING}{${remark}}`])
})

// Number 2 comes twice. The second one goes on to 3 and is the game; the first stays text in the
// note of 马8进7, the move in front of it.
it('tells a variation from the game by its numbers, also when it comes first', () => {
  const variation = '另一种走法：\n2. 兵七进一 车9平8\n双方对峙。'
  expect(read(`1. 炮二平五 马8进7\n${variation}\n2. 马二进三 车9平8 3. 车一平二`)).toEqual([
    `${first} ${second}{${variation}} ${third} ${fourth} ${fifth}`,
  ])
})

// The note of the last played move takes everything from the break on, and ✗ names the move that
// didn't fit. In the first case black's second move is missing, so 车一平二 comes while black is to
// move. With no move played, the note belongs to the start position.
it.each([
  [
    'a missing answer',
    '1. 炮二平五 马8进7 2. 马二进三 3. 车一平二 马2进3',
    `${first} ${second} ${third}{3. 车一平二 马2进3} ✗ 车一平二`,
  ],
  [
    'a missing move in letters that are alike',
    '1. C2.5 N8+7 2. N2+3 3. R1.2 N2+3 4. P7+1 P7+1',
    `${first} ${second}{2. N2+3 3. R1.2 N2+3 4. P7+1 P7+1} ✗ N2+3`,
  ],
  [
    'a missing move without numbers',
    '炮二平五 马8进7 车9平8 车一平二 马2进3',
    `${first} ${second}{车9平8 车一平二 马2进3} ✗ 车9平8`,
  ],
  [
    'a move that can not be played',
    '1. 炮二平五 马8进7 {好} 2. 马二进四 车9平8 {差}',
    `${first} ${second}{好\n2. 马二进四 车9平8 {差}} ✗ 马二进四`,
  ],
  [
    'tags and no move that can be played',
    '[Event "E"]\n1. 马二进四 车9平8',
    '{1. 马二进四 车9平8} ✗ 马二进四',
  ],
  [
    'its first move in an unknown writing',
    '[Game "Chinese Chess"]\n{好}\n1. Che3 Nhg8 1-0',
    '{好\n1. Che3 Nhg8 1-0} ✗ Che3',
  ],
])('ends a game at %s, and keeps the rest as a note', (_, text, line) => {
  expect(read(text)).toEqual([line])
})

it('takes the words beside a composed position for no move', () => {
  const position = '4k4/9/9/9/9/9/9/9/9/3K1R3 w - - 0 1'
  expect(read(`[Game "Chinese Chess"]\n[FEN "${position}"]\n\n1. 红先胜`)).toEqual([position])
})

// Four digits make a move: 7747 comes out as h2e2 and 7062 as h9g7. The second 7747 starts from a
// square that the first has left, yet all three stay in the tree.
it('leaves a damaged record of squares as it is, but names the move', () => {
  const record = '[DhtmlXQ_movelist]774777477062[/DhtmlXQ_movelist]'
  expect(read(record)).toEqual([`${first} ${first} ${second} ✗ ${first}`])
})

// Behind an [Event] tag the same moves give a note, as tested above; without a tag the reader
// throws, and the error carries the move.
it('says which move keeps a text from being a game', () => {
  expect(() => read('1. 马二进四 车9平8')).toThrow(expect.objectContaining({ move: '马二进四' }))
})

it.each([
  ['炮二平五 马8进7 红胜', { result: '1-0' }],
  ['炮二平五 马8进7（和棋）', { result: '1/2-1/2' }],
  ['炮二平五 马8进7 0-1\n', { result: '0-1' }],
  ['炮二平五 马8进7 2021-0-1', null],
])('reads the result behind the last move: %j', (text, info) => {
  const found = readTextRecords(text)
  // A text that isn't read as a single game makes the left side false, which doesn't equal {}
  // either.
  expect(found?.type === 'game' && found.info).toEqual(info ?? {})
})

it.each([
  ['1. 炮二平五 马8进7 2. 马二进三 红胜\n\n某人 负 某人\n1. 兵七进一 卒7进1'],
  ['第一局：炮二平五 马8进7 马二进三\n第二局：兵七进一 卒7进1'],
])('reads both games of %j', (text) => {
  expect(read(text)).toEqual([`${first} ${second} ${third}`, 'c3c4 g6g5'])
})

it('names several games by their titles', () => {
  const found = readTextRecords(
    '第一局 甲 胜 乙\n1. 炮二平五 马8进7 2. 马二进三\n\n第二局\n1. 兵七进一',
  )
  const titles = found?.type === 'games' && found.book.books.map(({ info }) => info.title)
  expect(titles).toEqual(['第一局 甲 胜 乙', '第二局'])
})

it('takes no start position for the name of a game', () => {
  const list = `开始局面: ${defaultFen}\r\n着法: \r\n1. 炮二平五 马８进７\r\n2. 马二进三 \r\n\r\n`
  const found = readTextRecords(list + list)
  const infos = found?.type === 'games' && found.book.books.map(({ info }) => info)
  expect(infos).toEqual([{}, {}])
})

it('is quick with whatever is repeated', () => {
  const parts = [
    '3',
    '3 ',
    '…',
    '\n ',
    '好',
    '（好）',
    '1. 炮二平五\n变\n',

    '[/DhtmlXQ_a]',
  ]
  for (const part of parts) {
    // Repeats each part up to about 100,000 characters; repeat drops a fraction, so （好） comes
    // 33,333 times. The time limit below covers all parts together.
    const text = `炮二平五 3${part.repeat(100_000 / part.length)} x`
    expect(read(text)[0]).toMatch(/^h2e2/)
  }
}, 60_000)

it('reads pawns that both sides name alike', () => {
  const start = '3k5/9/9/9/2P3P2/2P3P2/2p3p2/2p3p2/9/2p1K4 w - - 0 1'
  const line = 'e0f0 d9e9 c5c6 c2c1 g5g6 c3c2 c6c7'
  // The same sign can mean different pawns in the two writings. Black has pawns on c3, c2 and c0:
  // "-3+1" in the first text moves the rear one, c3c2, while "-3.1" in the second moves the middle
  // one, c2c1.
  for (const moves of [
    '1. K5=4 k4=5 2. +7+1 =3+1 3. +3+1 -3+1 4. +7+1',
    '1. TG5-4 tg4-5 2. .7.1 -3.1 3. .3.1 /3.1 4. .7.1',
  ]) {
    expect(read(`${start}\n${moves}`)).toEqual([`${start} ${line}`])
  }
})

// Black's pawns stand on c4, c3, c1 and c0, so the third from the front is the one on c3. The
// closing 1 of "3b.1" stands right before a move, where a move number could stand too.
it('takes the step of a pawn for no number of a game', () => {
  const start = '3k5/9/9/9/9/2p6/2p6/9/2p6/2p1K4 b - - 0 1'
  expect(read(`${start}\n1. 3b.1 TG5-4 2. tg4-5`)).toEqual([`${start} c3c2 e0f0 d9e9`])
})

// In "P==4" the first sign names the middle pawn and the second the sideways step: e6f6. Two pawns
// then remain on the file, and "P-=6" moves the rear one, e5d5.
it('reads on behind a middle pawn that steps aside', () => {
  const start = 'r2k5/9/4P4/4P4/4P4/9/9/9/9/5K3 w - - 0 1'
  const line = 'e6f6 a9a8 e5d5 a8a9'
  for (const moves of ['1. P==4 r1+1 2. P-=6 r1-1', '1. =P=4 r1+1 2. -P=6 r1-1']) {
    expect(read(`${start}\n${moves}`)).toEqual([`${start} ${line}`])
  }
})
