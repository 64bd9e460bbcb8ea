/**
 * Writes the lines of the featured endings: npx tsx scripts/featured/makeEndings.ts. Each ending is
 * solved exactly; one that doesn't end as its lesson says stops the program.
 */
import { writeFileSync } from 'node:fs'
import { type EndingLesson, endingLessons } from '../../server/featured/endingLessons'
import { type EndingPosition, solveEnding } from './endingTable'

const output = new URL('../../server/featured/endings.json', import.meta.url)

/** Of a draw, which could go on for ever. */
const DRAWN_HALF_MOVES = 16

const lines = Object.fromEntries(endingLessons.map((lesson) => [lesson.fen, showLine(lesson)]))
writeFileSync(output, `${JSON.stringify(lines, null, 2)}\n`)

/** Behind a move without which the result would be another stands "!". */
function showLine({ title, fen, result }: EndingLesson): string {
  const positions = solveEnding(fen)
  const distance = positions[0].distance
  console.log(`${title}: ${positions.length} positions, ${distance ?? 'drawn'}`)
  if ((distance === undefined ? '1/2-1/2' : '1-0') !== result) throw new Error('not as expected')
  return (distance === undefined ? drawnLine(positions) : wonLine(positions)).join(' ')
}

/** The shortest win against the longest defence. */
function wonLine(positions: readonly EndingPosition[]): string[] {
  const line: string[] = []
  for (let { successors } = positions[0]; successors.length > 0;) {
    const isRed = line.length % 2 === 0
    const ranked = successors
      .map(({ move, place }) => ({ move, ...positions[place] }))
      .filter(({ distance }) => distance !== undefined && distance % 2 === (isRed ? 0 : 1))
      .toSorted((a, b) => (a.distance ?? 0) - (b.distance ?? 0))
    const chosen = isRed ? ranked[0] : ranked[ranked.length - 1]
    const isOnly = isRed && ranked.length === 1 && successors.length > 1
    line.push(isOnly ? `${chosen.move}!` : chosen.move)
    successors = chosen.successors
  }
  return line
}

/**
 * Red gives nothing away and asks the hardest question: the one to which black has the fewest answers.
 * Neither side repeats itself while there is something new.
 */
function drawnLine(positions: readonly EndingPosition[]): string[] {
  const line: string[] = []
  const seen = new Set<number>()
  const holding = (place: number) =>
    positions[place].successors.filter((next) => positions[next.place].distance === undefined)
  const firstNew = (choices: EndingPosition['successors']) =>
    choices.find(({ place }) => !seen.has(place)) ?? choices[0]
  for (let place = 0; line.length < DRAWN_HALF_MOVES;) {
    const questions = holding(place)
      .filter((next) => !holding(next.place).some(({ takes }) => takes))
      .toSorted((a, b) => holding(a.place).length - holding(b.place).length)
    const question = firstNew(questions)
    const answers = holding(question.place)
    const answer = firstNew(answers)
    const isOnly = answers.length === 1 && positions[question.place].successors.length > 1
    line.push(question.move, isOnly ? `${answer.move}!` : answer.move)
    seen.add(question.place).add(answer.place)
    place = answer.place
  }
  return line
}
