import type { FeaturedCollection, FeaturedGame } from './featuredCollection'
import mates from './mates.json'
import { type MateStudy, movesToMate, presentMate } from './mateStudy'
import { type MatingPattern, isMatingPattern, matingPatterns } from './matingPatterns'

/** As many as one enjoys in a row. */
const MOST_OF_PATTERN = 24
const MOST_IN_CHAPTER = 50

/** Those whose name says little about how to find the mate have no chapter. */
const WITHOUT_CHAPTER: ReadonlySet<MatingPattern> = new Set(['pawn', 'rook', 'horse', 'cannon'])

/** From and to how many moves a mate takes in each chapter. */
const LENGTHS = [
  [2, 3],
  [4, 4],
  [5, 5],
  [6, 6],
  [7, 7],
  [8, 8],
  [9, 10],
  [11, 13],
  [14, Infinity],
] as const

interface NumberedStudy {
  study: MateStudy
  game: FeaturedGame
}

const shares = shareOut(mates.map(readStudy))

/** For each pattern its easiest studies. */
export const patternChapters: readonly FeaturedCollection[] = [...shares.byPattern].map(
  ([pattern, studies]) => {
    const { name, idea } = matingPatterns[pattern]
    return {
      title: name.join(' · '),
      description: idea.join('\n'),
      games: studies.map(({ game }) => game),
    }
  },
)

/** All others, by the number of moves. */
export const lengthChapters: readonly FeaturedCollection[] = LENGTHS.flatMap(([from, to]) => {
  const studies = shares.others.filter(({ study }) => {
    const count = movesToMate(study)
    return count >= from && count <= to
  })
  const lengths = nameLengths(from, to)
  const parts = Math.ceil(studies.length / MOST_IN_CHAPTER)
  const size = Math.ceil(studies.length / parts)
  return Array.from({ length: parts }, (_, part) => {
    const name = parts > 1 ? ` (${part + 1})` : ''
    return {
      title: `${lengths} 步杀${name} · Mate in ${lengths}${name}`,
      description:
        '步步将军，直到成杀，由易到难。\nCheck after check until it is mate, from easy to hard.',
      games: studies.slice(part * size, (part + 1) * size).map(({ game }) => game),
    }
  })
})

function nameLengths(from: number, to: number): string {
  if (to === Infinity) return `${from}+`
  return from === to ? `${from}` : `${from}–${to}`
}

/** Lines such as "doubleCannon 4k4/… d7d9! e9d9 b8b9", from easy to hard. */
function readStudy(line: string): MateStudy {
  const [pattern, board, ...moves] = line.split(' ')
  if (!isMatingPattern(pattern)) throw new Error(`no pattern: ${pattern}`)
  return { pattern, fen: `${board} w`, moves }
}

function shareOut(studies: MateStudy[]) {
  const byPattern = new Map<MatingPattern, NumberedStudy[]>()
  const others: NumberedStudy[] = []
  const counts = new Map<MatingPattern, number>()
  for (const pattern of Object.keys(matingPatterns).filter(isMatingPattern)) {
    if (!WITHOUT_CHAPTER.has(pattern)) byPattern.set(pattern, [])
  }
  for (const study of studies) {
    const number = (counts.get(study.pattern) ?? 0) + 1
    counts.set(study.pattern, number)
    const chapter = number <= MOST_OF_PATTERN ? byPattern.get(study.pattern) : undefined
    const place = chapter ?? others
    place.push({ study, game: presentMate(study, number) })
  }
  return { byPattern, others }
}
