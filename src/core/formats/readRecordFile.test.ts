/*
 * Checks what `readRecordFile` makes of whole files: a book, several games, one game, null, or an
 * error that gives the reason. Most tests write records in some format, join them into one text
 * and compare the names and first moves of the games that come back. Others feed in what must not
 * be taken for a game, such as foreign bytes, a diary, or games that only a comment quotes.
 */
import { expect, it } from 'vitest'
import {
  nodeList2moveList,
  nodeToNodeList,
  stepListToNode,
} from '@/core/kestrune/notation/moveLists'
import { defaultFen } from '@/core/kestrune/position/position'
import { nodeToData_DHJHtmlXQ } from '@/core/kestrune/text/dhjHtmlXq'
import { moveListToText } from '@/core/kestrune/text/plainText'
import { MOST_MOVES, TooManyMovesError } from '@/core/tree/gameSize'
import { startRandom } from '../../../tests/support/mutate'
import { writeCbl } from './cbl'
import { JieqiRecordError, readRecordFile } from './readRecordFile'

/**
 * The default tree is made anew for each call, so no two games share one.
 */
const game = (title: string, node = stepListToNode('', ['h2e2', 'h9g7'])) => ({
  info: { title },
  node,
})
const file = (name: string, content: BlobPart) => new File([content], name)

/** More tries of one move than a game may have. */
const endless = () => ({
  ...stepListToNode('', []),
  next: Array.from({ length: MOST_MOVES + 1 }, () => stepListToNode('', ['h2e2']).next[0]),
})

it('keeps a book whose other game is too long, to read and to write', async () => {
  // One book is written in each version, since their records are read and written by different
  // rules.
  for (const version of [2, 3]) {
    const bytes = writeCbl(
      { info: {}, books: [game('long', endless()), game('short')] },
      { version },
    )
    const read = await readRecordFile(file('book.CBL', bytes))
    if (read?.type !== 'cbl') throw new Error('No book')
    // The long game keeps its place and title and lacks only its tree.
    expect(read.book.books.map(({ info, node }) => [info.title, node?.next.length])).toEqual([
      ['long', undefined],
      ['short', 1],
    ])
    // The long game has no tree to write from, so the equal length shows that its stored record
    // was used.
    expect(writeCbl(read.book).length).toBe(bytes.length)
  }
})

// Errors are for games that were recognised but can't be opened; null is for files in which no
// game was found.
it('tells what holds no game from a game that it does not open', async () => {
  const long = `[DhtmlXQ_movelist]${'7747'.repeat(MOST_MOVES + 1)}[/DhtmlXQ_movelist]`
  const jieqi = '[Game "Chinese Chess"]\n[Variant "Jieqi"]\n1. b2e2'
  // No tag names the variant here. The start position gives it away, with a rook and a cannon in
  // each other's places.
  const dealt = '[FEN "cnbakabnr/9/1r5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w"]\n1. b2e2'
  await expect(readRecordFile(file('a.pgn', long))).rejects.toThrow(TooManyMovesError)
  await expect(readRecordFile(file('a.pgn', jieqi))).rejects.toThrow(JieqiRecordError)
  await expect(readRecordFile(file('a.txt', dealt))).rejects.toThrow(JieqiRecordError)
  expect(await readRecordFile(file('a.txt', 'Dear diary'))).toBeNull()
  expect(await readRecordFile(file('a.cbl', 'XQ'))).toBeNull()
})

/**
 * Each writer makes the text of one game from the red player's name and its moves, so that the
 * same test can run over all formats.
 */
const texts: Record<string, (name: string, moves: string[]) => string> = {
  'for people': (red, moves) =>
    moveListToText(nodeList2moveList([defaultFen, ...moves]), defaultFen, [], { red }, '*'),
  DHJHtmlXQ: (red, moves) => nodeToData_DHJHtmlXQ(stepListToNode(defaultFen, moves), { red }),
  PlayOK: (red, moves) =>
    `RED ${red};1500\nSTART{\n1. ${nodeList2moveList([defaultFen, ...moves], defaultFen, 'wxf').join(' ')}\n}END`,
}
it.each(Object.entries(texts))(
  'reads all games of a text %s, each with its own names',
  async (_, write) => {
    // The games differ in red's name and in the first move, so a name that lands on the wrong game
    // shows.
    const games = [write('A', ['h2e2', 'h9g7']), write('B', ['c3c4', 'g6g5'])]
    const read = await readRecordFile(file('a.txt', `${games.join('\n\n')}\n`))
    if (read?.type !== 'games') throw new Error('Not several games')
    expect(read.book.books.map(({ info, node }) => [info.red, node?.next[0].move])).toEqual([
      ['A', 'h2e2'],
      ['B', 'c3c4'],
    ])
  },
)

it.each(['\r\n', '\r', '\r\r\n'])(
  'reads the notes of a text with the line ends %j',
  async (lineEnd) => {
    const text = ['1. 炮二平五 马8进7', '（好棋，', '争先）', '2. 马二进四', '车9平8', ''].join(
      '\n',
    )
    // All line ends must give the same result as plain line feeds, inside the note that runs over
    // two lines as well.
    const read = await readRecordFile(file('a.txt', text.replaceAll('\n', lineEnd)))
    expect(read).toEqual(await readRecordFile(file('a.txt', text)))
    // `JSON.stringify` writes a line feed as a backslash and an n, and `String.raw` keeps these
    // two characters in the expected text.
    expect(JSON.stringify(read)).toContain(String.raw`2. 马二进四\n车9平8`)
  },
)

// The moves between the noise are well formed, so the file must be turned down for its bytes
// before anyone looks for moves in it.
it('finds no game among the bytes of a film', async () => {
  const random = startRandom()
  const noise = Uint8Array.from({ length: 1000 }, () => random(256))
  const film = new Blob([noise, ' h2e2 h9g7 h0g2 ', noise])
  expect(await readRecordFile(file('a.mp4', film))).toBeNull()
})

// Only a name of one to four digits before the extension gives way to the line above the moves.
// `2021-05-03.txt` begins with four digits too, but a hyphen follows them.
it.each([
  ['001.txt', '许银川 胜 吕钦'],
  ['许银川胜吕钦.txt', undefined],
  ['2021-05-03.txt', undefined],
])('names the game of %s by the line above its moves: %s', async (name, title) => {
  const read = await readRecordFile(file(name, '许银川 胜 吕钦\n1. 炮二平五 马8进7'))
  // Anything but a single game makes this `false`, which differs from `undefined` and so fails the
  // rows without a title as well.
  expect(read?.type === 'game' && read.info?.title).toBe(title)
})

it('tells games of a PGN apart that name nothing but their players, red as white', async () => {
  // Without an `[Event]` tag, the games can only be split where the players' tags begin again.
  const pgn = (white: string, move: string) =>
    `[White "${white}"]\n[Black "乙"]\n\n1. ${move} 1-0\n\n`
  const read = await readRecordFile(file('a.pgn', pgn('甲', 'h2e2') + pgn('丙', 'c3c4')))
  expect(read?.type === 'games' && read.book.books).toMatchObject([
    { info: { red: '甲' }, node: { next: [{ move: 'h2e2' }] } },
    { info: { red: '丙' }, node: { next: [{ move: 'c3c4' }] } },
  ])
})

it('reads all games of a PGN, each with its own notes and names', async () => {
  // The quoted tags and moves are inside braces, and must neither start a game nor lend it their
  // names.
  const quoted = '{like [Game "Chinese Chess"] [Event "quoted"] 1. 炮二平五 [DhtmlXQ_movelist]}'
  const position = '4k4/9/9/9/9/9/9/9/9/3K1R3 w - - 0 1'
  // The third game has a position but no moves, the fourth has tags in lower case and other line
  // ends, and the fifth is ordinary chess, which keeps its place with a null node.
  const games = [
    `[Game "Chinese Chess"]\n[Event "1"]\n\n1. 炮二平五 ${quoted} 马8进7 {last} 1-0`,
    `[Event "2"]\n[Red "A"]\n\n${quoted} 1. 兵七进一 [%eval 1] 卒7进1 [%eval 2] *`,
    `[Event "3"]\n[FEN "${position}"]`,
    `[event "4"]\r\n[fen "${position}"]\r\n\r\n1. 车四进九 1-0`,
    '[Event "5"]\n\n1. e4 e5 1-0',
  ]
  const read = await readRecordFile(file('a.pgn', games.join('\n\n')))
  if (read?.type !== 'games') throw new Error('Not several games')
  expect(
    read.book.books.map(({ info, node }) => [info.event, node && nodeToNodeList(node)]),
  ).toEqual([
    ['1', [defaultFen, 'h2e2', 'h9g7']],
    ['2', [defaultFen, 'c3c4', 'g6g5']],
    ['3', [position]],
    ['4', [position, 'f0f9']],
    ['5', null],
  ])
  const [first, second] = read.book.books
  expect(first.node?.next[0].next[0].comment).toBe('last')
  // `toEqual` leaves no room for anything extra, such as a name from the quoted tags.
  expect(second.info).toEqual({ event: '2', red: 'A' })

  // When none of the games can be read, the file counts as holding nothing, even though it was
  // split into two.
  expect(await readRecordFile(file('chess.pgn', `${games[4]}\n\n${games[4]}`))).toBeNull()
  expect(await readRecordFile(file('one.pgn', games[0]))).toMatchObject({ type: 'game' })
})

// The brace in the first game stays open, and must not swallow the tags of the second. Each list
// has three items: the position and two moves.
it('loses no game of a PGN to a brace that the one before never closes', async () => {
  const write = (event: number, note: string) =>
    `[Event "${event}"]\n\n1. 炮二平五 ${note} 马8进7 1-0`
  const games = [write(1, '{好'), write(2, '{好}'), write(3, '')]
  const read = await readRecordFile(file('a.pgn', games.join('\n\n')))
  const books = read?.type === 'games' ? read.book.books : []
  expect(books.map(({ info, node }) => [info.event, node && nodeToNodeList(node).length])).toEqual([
    ['1', 3],
    ['2', 3],
    ['3', 3],
  ])
})

it('reads all games of a DhtmlXQ text, but none that a comment quotes', async () => {
  const write = (title: string, moves: string, comment = '') =>
    `[DhtmlXQ]\n[DhtmlXQ_title]${title}[/DhtmlXQ_title]\n[DhtmlXQ_movelist]${moves}[/DhtmlXQ_movelist]
[DhtmlXQ_comment1]${comment}[/DhtmlXQ_comment1]\n[/DhtmlXQ]\n`
  // The comment contains a closing tag of its own, which must not end the game.
  const quoting = write('1', '7747', 'see [DhtmlXQ]...[/DhtmlXQ]')
  // The comment is empty here, so `replace` removes the game's own closing tag, and the next
  // game's opening tag has to end it.
  const unclosed = write('2', '7062').replace('[/DhtmlXQ]', '')
  const read = await readRecordFile(file('a.txt', quoting + unclosed + write('3', '7747')))
  if (read?.type !== 'games') throw new Error('Not several games')
  expect(read.book.books.map(({ info, node }) => [info.title, node?.next[0].move])).toEqual([
    ['1', 'h2e2'],
    ['2', 'h9g7'],
    ['3', 'h2e2'],
  ])
  // On its own this is one game and not a book of two, although its comment quotes the tags of
  // another.
  expect(await readRecordFile(file('one.txt', quoting))).toMatchObject({ type: 'game' })
})
