/*
 * Turns an "info" line of the engine into an object that holds just what the line said. The parser
 * walks the words with one shared index: a known key takes the words that belong to it and moves
 * the index past them, and unknown words are skipped. The score and the win, draw and loss figures
 * have readers of their own, and the moves stay one string until they are split separately.
 */
import type { EngineScore, Wdl } from '@/core/evaluation/score'

const NUMBER_KEYS = [
  'depth',
  'seldepth',
  'time',
  'nodes',
  'multipv',
  'currmovenumber',
  'hashfull',
  'nps',
  'tbhits',
  'cpuload',
  'currline',
] as const
type NumberKey = (typeof NUMBER_KEYS)[number]

/** What an "info" line says; only what stood in the line is there. */
export type UciInfo = Partial<Record<NumberKey, number>> & {
  currmove?: string
  refutation?: string
  score?: EngineScore
  lowerbound?: true
  upperbound?: true
  /** Per mille, for the side to move. */
  wdl?: Wdl
  /** Moves separated by blanks. */
  pv?: string
  /** Free text, to the end of the line. */
  string?: string
}

function isNumberKey(word: string): word is NumberKey {
  return NUMBER_KEYS.some((key) => key === word)
}

export function parseUciInfo(line: string): UciInfo {
  const words = line.split(' ')
  const info: UciInfo = {}
  // Starts behind the word "info".
  let at = 1
  // Moves the shared index, so the loop doesn't look at the value again as a key.
  const next = () => words[(at += 1)]

  for (; at < words.length; at += 1) {
    const word = words[at]
    if (word === 'pv' || word === 'string') {
      info[word] = words.slice(at + 1).join(' ')
      break
    }
    if (word === 'lowerbound' || word === 'upperbound') {
      info[word] = true
    } else if (at + 1 === words.length) {
      // A key that ends the line has no value to read. The bounds are tested earlier because they
      // need none.
      break
    } else if (word === 'score') {
      const kind = next()
      // Without "cp" or "mate" the word is itself the number: "score 7" gives { cp: 7 }.
      info.score = readScore(kind, kind === 'cp' || kind === 'mate' ? next() : kind)
    } else if (word === 'wdl') {
      const wdl = readWdl(words.slice(at + 1, at + 4))
      // The index stays put, so the words behind are looked at one by one and a "pv" among them
      // isn't lost.
      if (!wdl) continue
      info.wdl = wdl
      // Leaves the index on the third number; the loop's own step goes on from there.
      at += wdl.length
    } else if (isNumberKey(word)) {
      info[word] = Number.parseInt(next(), 10)
    } else if (word === 'currmove' || word === 'refutation') {
      info[word] = next()
    }
  }
  return info
}

function readScore(kind: string, value: string): EngineScore {
  const number = Number.parseInt(value, 10)
  return kind === 'mate' ? { mate: number } : { cp: number }
}

function readWdl(words: string[]): Wdl | null {
  // Missing words and words that aren't numbers both end in null: "1 2 pv" has no third number.
  const [win, draw, loss] = words.map((word) => Number.parseInt(word, 10))
  const wdl: Wdl = [win, draw, loss]
  return words.length === wdl.length && wdl.every(Number.isFinite) ? wdl : null
}

/** The moves of a line, the next one first. */
export function movesOfPv(pv: string): string[] {
  return pv.split(' ').filter(Boolean)
}
