/*
 * Drives the built engines in Node through their text commands and checks the lines that come
 * back, from move counts and refused positions to searches, repetition and threads. Three engines
 * are opened once and shared, so options and remembered positions carry over from one test to the
 * next. Where that matters, a test sends Clear Hash or ucinewgame first, or sets the changed
 * option back before it checks anything.
 */
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { endWhenStuck } from '../tests/support/endWhenStuck'
import { buildEngine } from './build.mjs'
import { BUILDS, openEngine } from './nodeEngine.mjs'

type Engine = Awaited<ReturnType<typeof openEngine>>

const START = 'startpos'
let single: Engine
let fast: Engine
let multi: Engine

endWhenStuck()
beforeAll(async () => {
  await buildEngine()
  single = await openEngine(join(BUILDS, 'single'))
  fast = await openEngine(join(BUILDS, 'single_simd'))
  multi = await openEngine(join(BUILDS, 'multi_simd'))
  await multi.ask(['setoption name Threads value 3', 'isready'], 'readyok')
})

afterAll(() => {
  single.engine.terminate()
  multi.engine.terminate()
})

function infoLines(lines: string[]) {
  return lines.filter((line) => line.startsWith('info depth'))
}

/**
 * Relies on bestmove being the last line: "bestmove h2e2 ponder h9g7" gives h2e2, and a side
 * without moves gives (none).
 */
function bestMove(lines: string[]) {
  return lines.at(-1)?.split(' ')[1]
}

/**
 * The space in front keeps a name from being found at the end of a longer word. A missing value
 * becomes NaN in Number, which fails the comparisons below.
 */
function field(line: string | undefined, name: string) {
  return line?.match(new RegExp(` ${name} (-?\\w+)`))?.[1]
}

describe('move generation', () => {
  // Red has 44 first moves; after them come 1920 pairs, a little less than 44 * 44 = 1936, since
  // some first moves cut down the replies. One move too many or too few shows in such totals.
  it.each([
    [1, 44],
    [2, 1920],
    [3, 79666],
    [4, 3290240],
  ])('reaches every position at depth %i once', async (depth, count) => {
    const lines = await single.ask([`position ${START}`, `go perft ${depth}`], 'Nodes searched')
    expect(lines.at(-1)).toBe(`Nodes searched: ${count}`)
  })
})

describe('positions', () => {
  // The pawn stands one row behind the row where red pawns start, the short row adds up to 8
  // columns instead of 9, and the crowded board holds 1 + 27 + 4 + 1 = 33 pieces.
  it.each([
    [
      'a red pawn behind its line',
      '4k4/9/9/9/9/9/9/4P4/9/4K4 w',
      'piece_off_square side=red piece=pawn',
    ],
    ['no black king', '9/9/9/9/9/9/9/9/9/4K4 w', 'king_count'],
    ['kings that face each other', '4k4/9/9/9/9/9/9/9/9/4K4 w', 'king_capturable side=black'],
    ['a short row', '4k3/9/9/9/9/9/9/9/9/3K5 w', 'invalid_fen'],
    ['an unknown letter', '4k4/9/9/4x4/9/9/9/9/9/3K5 w', 'invalid_fen'],
    ['33 pieces', '3k5/9/rrrrrrrrr/RRRRRRRRR/rrrrrrrrr/9/RRRR5/9/9/4K4 w', 'too_many_pieces'],
    ['no text', '', 'invalid_fen'],
  ])('refuses %s and then has no move', async (_, fen, reason) => {
    const lines = await single.ask([`position fen ${fen}`, 'go depth 3'], 'bestmove')
    expect(lines[0]).toMatch(/^info string ERROR command=position code=\w+.* message=.+/)
    expect(lines[0]).toContain(`code=${reason}`)
    // The engine has searched other positions before; a move here would mean that it still held on
    // to one of them.
    expect(lines.slice(1)).toEqual(['bestmove (none)'])
  })

  it('names the illegal move of a game', async () => {
    // The cannon stands on e2 after the first move, and with pawns on e3 and e6 in its way it
    // can't reach the empty e8.
    const lines = await single.ask(
      [`position ${START} moves h2e2 h9g7 e2e8`, 'go depth 3'],
      'bestmove',
    )
    expect(lines[0]).toContain('code=illegal_move move=e2e8 message=Illegal move: e2e8')
    expect(lines.at(-1)).toBe('bestmove (none)')
  })

  it('reads two fields or six, and moves behind either', async () => {
    const board = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR'
    for (const fields of ['w', 'w - - 0 1']) {
      const lines = await single.search(`fen ${board} ${fields} moves h2e2`, 'go depth 2')
      // Black moves after h2e2, from ranks 5 to 9; had the moves been overlooked, Red would start
      // from ranks 0 to 4.
      expect(bestMove(lines)).toMatch(/^[a-i][5-9][a-i]\d$/)
    }
  })

  it('survives whatever it is given', async () => {
    // A fixed seed gives the same 400 rounds on each run, so a failure can be repeated. The
    // products stay far below 2^53 and thus exact; the first is 7 * 48271 = 337897, which makes
    // the first text 57 characters long.
    let state = 7
    const random = (limit: number) => {
      state = (state * 48271) % 2147483647
      return state % limit
    }
    const letters = 'rnbakcpRNBAKCP123456789/ wb-é\u0007'
    for (let round = 0; round < 400; round++) {
      const text = Array.from({ length: random(80) }, () => letters[random(letters.length)]).join(
        '',
      )
      // Well-formed boards, unlike the text above: ten rows of nine, the kings on different files
      // so that they don't face each other, and a rook, knight or cannon on about one square in
      // four.
      const crowded = Array.from({ length: 10 }, (_, row) =>
        Array.from({ length: 9 }, (__, column) => {
          if (row === 0 && column === 4) return 'k'
          if (row === 9 && column === 3) return 'K'
          return random(4) ? '1' : 'rncRNC'[random(6)]
        }).join(''),
      ).join('/')
      const lines = await single.ask(
        [`position fen ${text}`, 'go depth 1', `position fen ${crowded} w`, 'go nodes 300'],
        'bestmove',
      )
      expect(lines.at(-1)).toMatch(/^bestmove /)
    }
  })

  it('takes a game of thousands of moves', async () => {
    // Both knights go out and back 1500 times, which makes 6000 moves in a command of some 30,000
    // characters and ends on the starting position.
    const dance = 'b0c2 b9c7 c2b0 c7b9 '.repeat(1500).trim()
    const lines = await single.search(`${START} moves ${dance}`, 'go depth 3')
    expect(bestMove(lines)).toMatch(/^[a-i]\d[a-i]\d$/)
  })
})

describe('search', () => {
  it('has no move once it is mated, also when it plays weaker than it can', async () => {
    // The rooks hold ranks 9 and 8, so d8d7 is the only way out. Then b9d9 gives check along the
    // file, while on e7 the king would face the red one: mate.
    const game = 'fen 3k5/9/R8/9/9/9/8p/9/9/1R2K4 w moves b0b9 d9d8 a7a8'
    await single.ask(['setoption name Skill Level value 5', 'isready'], 'readyok')
    const answers = [
      await single.search(game, 'go depth 3'),
      await single.search(`${game} d8d7 b9d9`, 'go depth 3'),
    ]
    await single.ask(['setoption name Skill Level value 20', 'isready'], 'readyok')
    expect(answers.map(bestMove)).toEqual(['d8d7', '(none)'])
  })

  it('declares its options and answers them', async () => {
    const lines = await single.ask(['uci'], 'uciok')
    expect(lines).toContain('option name Skill Level type spin default 20 min 0 max 20')
    expect(lines).toContain('option name Clear Hash type button')
  })

  it('shows the lines of each depth in order, each with chances that match its score', async () => {
    await single.ask(['setoption name MultiPV value 4', 'isready'], 'readyok')
    const lines = infoLines(await single.search(START, 'go depth 6'))
    await single.ask(['setoption name MultiPV value 1', 'isready'], 'readyok')
    // Six depths with four lines make 24, and nothing may come in between; findLine shows
    // unfinished results only when a single line is wanted.
    expect(lines.map((line) => `${field(line, 'depth')}/${field(line, 'multipv')}`)).toEqual(
      [1, 2, 3, 4, 5, 6].flatMap((depth) => [1, 2, 3, 4].map((number) => `${depth}/${number}`)),
    )
    for (const line of lines) {
      const [, wins, draws, losses] = line.match(/ wdl (\d+) (\d+) (\d+) /)?.map(Number) ?? []
      // A score of 100 gives 1000 / (1 + 10^-0.25), about 640, so wins plus half the draws must
      // come within 1 of that.
      const expected = 1000 / (1 + 10 ** (-Number(field(line, 'cp')) / 400))
      expect((wins ?? 0) + (draws ?? 0) + (losses ?? 0)).toBe(1000)
      expect(Math.abs((wins ?? 0) + (draws ?? 0) / 2 - expected)).toBeLessThan(1)
    }
  })

  it('remembers a position until it is told to forget', async () => {
    const forget = () => single.ask(['setoption name Clear Hash', 'isready'], 'readyok')
    const search = async () => infoLines(await single.search(START, 'go depth 10')).at(-1)
    const count = async () => field(await search(), 'nodes')
    await forget()
    const first = await count()
    // The second search finds what the first one stored and takes another course; with one thread
    // and a fixed depth, a cleared table brings back the very same count.
    expect(await count()).not.toBe(first)
    await forget()
    expect(await count()).toBe(first)
  })

  it('searches only the moves that were asked for, unless none of them is legal', async () => {
    expect(bestMove(await single.search(START, 'go depth 5 searchmoves a0a1 e5e6'))).toBe('a0a1')
    // Here the depth follows the list and must still be read as a limit, not as a move; without it
    // the search would have no end.
    expect(bestMove(await single.search(START, 'go searchmoves a3a4 depth 5'))).toBe('a3a4')
    const free = await single.search(START, 'go depth 5 searchmoves e5e6')
    expect(bestMove(free)).toMatch(/^[a-i]\d[a-i]\d$/)
  })

  it.each([
    ['2bk2bN1/4a4/2n3N2/4p4/9/p8/8P/5p3/c3K4/3A2r2 b', 2],
    ['R1bk2Pc1/4a4/5a2b/9/4N4/9/9/r8/4A4/4KAB2 w', 5],
    ['4k4/4a2N1/9/5N3/9/9/9/9/4Ap3/2BAK4 w', 6],
  ])('finds the mate in %s', async (fen, moves) => {
    const lines = await single.search(`fen ${fen}`, 'go nodes 500000')
    expect(field(infoLines(lines).at(-1), 'mate')).toBe(String(moves))
  })

  it.each([
    ['3a3R1/3Ck4/3a1P3/4C4/6p2/9/9/9/4p4/5K1cr w', 3],
    ['4k4/3Ra4/b8/4p4/3R5/C4c1n1/7C1/4B4/1n1KA4/2r3B2 w', 4],
    ['1C1NR4/1C2c3R/5k3/6n1N/8r/9/9/1r2n4/4pc3/3K5 w', 5],
    ['4k4/4a4/4Pa3/7C1/4p4/8R/9/4B4/2r1p2n1/3K5 w', 6],
    ['3rka3/4a4/4b4/1R1N5/9/3p1R3/9/9/2p1p4/3K5 w', 7],
    ['3ck4/4aP3/3ab4/7N1/2p6/7R1/9/5C3/2r2p3/4K4 w', 8],
    ['2bak3C/4a4/2P1b4/6RR1/9/9/9/9/c1nr1p3/4K4 w', 9],
    ['2c1k4/2NPa4/3ab4/p1C2NR1p/2n3b2/8P/P3c1P2/4B4/4Arn2/2BAK4 w', 10],
    ['4k3c/2R1a1P2/3ab1N2/9/2b6/4CR3/9/3KB4/1nn1p3r/5C3 w', 11],
    ['5a3/3R5/5k1Nb/9/4P1b2/9/5nr2/1C2BA3/3p1K3/8c w', 12],
    ['1n4N2/4a1r2/3a1k3/3P2Pc1/9/9/9/8C/3p1p3/4K1p2 w', 13],
    ['3k1a3/4a4/9/N8/2PP5/2p6/9/7C1/4p1pc1/3K2c2 w', 16],
  ])('sees the forced mate of %s at once and plays it out', async (fen, moves) => {
    const last = infoLines(await single.search(`fen ${fen}`, 'go nodes 50000')).at(-1)
    const found = Number(field(last, 'mate'))
    // The mate found may be up to two moves longer than the one named. Its line must be complete:
    // a mate in 3 takes 3 moves and 2 replies, 5 in all.
    expect(found - moves).toBeLessThan(3)
    expect(last?.split(' pv ')[1]?.split(' ')).toHaveLength(2 * found - 1)
  })

  it('names only lines that can be played, also where another thread knows another way', async () => {
    const position = 'fen 3k2b2/9/3a4b/9/9/4r4/9/4B3B/4AK3/6r2 w'
    // Every third search came upon such a way.
    for (let search = 0; search < 20; search++) {
      await multi.ask(['ucinewgame', 'isready'], 'readyok')
      for (const line of infoLines(await multi.search(position, 'go nodes 100000'))) {
        const moves = line.split(' pv ')[1]
        // The single engine replays the line. An illegal move would put an error line before
        // readyok, so that one answer alone shows the line can be played.
        const replies = await single.ask(
          [`position ${position} moves ${moves}`, 'isready'],
          'ready',
        )
        expect(replies).toEqual(['readyok'])
      }
    }
  })

  it.each([
    ['a mate that the next depths miss', '2bak4/4a4/3P5/1N3r1CR/9/9/9/r1pcpp3/9/4K1n2 w', 500_000],
    ['a win that is far away', 'c3k1b2/5P3/N8/p8/6C2/9/9/c3pp3/4n4/4K4 w', 6_000_000],
    ['who must move and would rather not', '1nb6/1N1ka1P2/3a5/9/9/9/9/9/9/5K3 w', 1_500_000],
    ['a rook that must move, too', '9/5k3/5a3/p2N3r1/9/9/P8/C8/9/5K3 w', 1_500_000],
  ])(
    'stays by its win: %s',
    async (_, fen, nodes) => {
      await fast.ask(['ucinewgame', 'isready'], 'readyok')
      const last = infoLines(await fast.search(`fen ${fen}`, `go nodes ${nodes}`)).at(-1)
      expect(Number(last?.match(/ wdl (\d+) /)?.[1])).toBeGreaterThan(700)
    },
    180_000,
  )

  it.each([
    ['a knight can do nothing against two advisors', '3ak4/4a4/9/9/9/9/9/4N4/9/3K5 w'],
    ['a cannon needs an advisor of its own', '4k4/9/9/9/9/9/9/4C4/9/3K5 w'],
    ['a rook can do nothing against all guards', '2bak4/4a4/4b4/9/9/9/9/4R4/9/3K5 w'],
    ['a cannon and both advisors keep a rook out', '3k1a3/4a4/4c4/9/9/9/9/R3B4/4A4/4KA3 w'],
    ['a cannon and both bishops do, too', '3k2b2/9/4b4/4c4/9/9/9/R8/4A4/4KA3 w'],
    ['and a knight with both bishops', '4k1b2/9/3nb4/9/9/9/9/R8/4A4/3K1A3 w'],
  ])('knows that %s', async (_, fen) => {
    const last = infoLines(await single.search(`fen ${fen}`, 'go depth 12')).at(-1)
    // An even score alone wouldn't do, as it may also stand for equal chances to win and to lose;
    // the draw itself must be likely.
    expect(Math.abs(Number(field(last, 'cp')))).toBeLessThan(40)
    expect(Number(last?.match(/ wdl \d+ (\d+) /)?.[1])).toBeGreaterThan(800)
  })

  it.each([
    ['2b2kb2/4a4/3a5/5P3/P4P3/9/9/9/9/5K3 w'],
    ['3ak4/1P7/b2P1a3/9/2b4P1/9/9/9/9/5K3 w'],
    ['2bakab2/9/9/P3P3P/9/9/9/9/9/4K4 w'],
  ])('knows that three pawns beat all guards: %s', async (fen) => {
    const last = infoLines(await single.search(`fen ${fen}`, 'go depth 12')).at(-1)
    expect(Number(last?.match(/ wdl (\d+) /)?.[1])).toBeGreaterThan(500)
  })

  it('says that a side without moves has lost', async () => {
    // The king isn't in check, but the pawn holds d8 and on e9 it would face the red king. In this
    // game that loses.
    const lines = await single.search('fen 3k5/9/3P5/9/9/9/9/9/9/4K4 b', 'go depth 5')
    expect(lines[0]).toContain('score mate 0 wdl 0 0 1000')
    expect(lines.at(-1)).toBe('bestmove (none)')
  })
})

it('clears only memory that a search has written to', async () => {
  const { engine, ask, search } = await openEngine(join(BUILDS, 'single'))
  await ask(['setoption name Hash value 64', 'isready'], 'readyok')
  // Taken after the table has its size, because growing the memory would detach an earlier view.
  const memory = new Uint8Array(engine.wasmMemory.buffer)
  const late = memory.length - 2 ** 20
  // A byte 1 MiB before the end serves as a mark: it outlives a clearing when nothing was
  // searched, and is gone after a search of depth 1.
  memory[late] = 1
  await ask(['ucinewgame', 'isready'], 'readyok')
  expect(memory[late]).toBe(1)
  await search(START, 'go depth 1')
  await ask(['ucinewgame', 'isready'], 'readyok')
  expect(memory[late]).toBe(0)
})

describe('positions that come back', () => {
  // Each circle is run twice, so its position has stood three times by the end. Red gives the
  // checks and is to move, hence lost; in the chase Red's rook follows the knight but Black is to
  // move, hence won.
  const circles = {
    check: 'fen 3k5/9/9/9/9/9/9/9/4R4/5K3 w moves' + ' e1d1 d9e9 d1e1 e9d9'.repeat(2),
    chase: 'fen 3k5/9/9/9/9/2n6/9/2R6/9/5K3 b moves' + ' c4a5 c2a2 a5c4 a2c2'.repeat(2),
    idle: 'startpos moves' + ' b0c2 b9c7 c2b0 c7b9'.repeat(2),
  }

  it.each([
    ['AsianRule', 'check', 'lost'],
    ['AllowChase', 'check', 'lost'],
    ['AsianRule', 'chase', 'won'],
    ['ChineseRule', 'chase', 'won'],
    ['AllowChase', 'chase', 'drawn'],
    ['AsianRule', 'idle', 'drawn'],
    ['ChineseRule', 'idle', 'drawn'],
  ] as const)('under %s a perpetual %s is %s for the side to move', async (rule, kind, verdict) => {
    const commands = [`setoption name Repetition Rule value ${rule}`, `position ${circles[kind]}`]
    expect(await single.ask([...commands, 'judge'], 'judge')).toEqual([`judge ${verdict}`])
  })
})

describe('threads', () => {
  it('answers during a search, and lets what changes the engine wait for its end', async () => {
    const running = multi.search(START, 'go')
    expect(await multi.ask(['isready'], 'readyok')).not.toContain('bestmove')
    const next = multi.ask(['stop', 'setoption name Hash value 32', 'isready'], 'readyok')
    expect(bestMove(await running)).toMatch(/^[a-i]\d[a-i]\d$/)
    // The changed table size has to wait, so bestmove must turn up before the readyok that ends
    // this answer; findIndex gives -1 when it doesn't.
    expect((await next).findIndex((line) => line.startsWith('bestmove'))).toBeGreaterThanOrEqual(0)
    expect((await multi.search(START, 'go depth 6')).at(-1)).toMatch(/^bestmove /)
  })

  it('applies a waiting option when the end of the search shows up behind another answer', async () => {
    multi.engine.sendCommand(`position ${START}`)
    multi.engine.sendCommand('go depth 4')
    // Comes while the search may still run and has to wait for its end. The wait below only blocks
    // this thread for 200 ms, as nobody wakes it.
    multi.engine.sendCommand('setoption name MultiPV value 2')
    // Nothing is read from the engine meanwhile: its threads finish unnoticed.
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 200)
    await multi.ask(['isready'], 'readyok')
    const lines = infoLines(await multi.search(START, 'go depth 1'))
    multi.engine.sendCommand('setoption name MultiPV value 1')
    expect(lines).toHaveLength(2)
  })

  it('counts the positions of each search anew', async () => {
    await multi.search(START, 'go nodes 500000')
    // A count carried over from the search before would begin near 500,000.
    const [first] = infoLines(await multi.search(START, 'go nodes 50000'))
    // On a busy machine the others may be far ahead before the first thread has anything to say.
    expect(Number(field(first, 'nodes'))).toBeLessThan(500_000)
  })

  it('runs hundreds of short searches one after the other', async () => {
    // Each search needs the helpers to start and to finish before bestmove, so a signal lost even
    // once would leave the test hanging.
    for (let i = 0; i < 300; i++) {
      expect(bestMove(await multi.search(START, 'go depth 1'))).toMatch(/^[a-i]\d[a-i]\d$/)
    }
  })
})
