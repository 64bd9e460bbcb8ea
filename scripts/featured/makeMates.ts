/**
 * Writes the featured mates: npx tsx scripts/featured/makeMates.ts FILE. The file lists studies as
 * { fen, moves }; wasm-engine/tuning/confirmMates.mjs makes it. Of those with the same solution,
 * mirrored or not, the first stays.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { turnMove } from '@/core/kestrune/position/mirror'
import { type MateLine, toMateLine } from './mateLine'

const output = new URL('../../server/featured/mates.json', import.meta.url)

const studies: { fen: string; moves: string }[] = JSON.parse(readFileSync(process.argv[2], 'utf8'))

const known = new Set<string>()
const lines: MateLine[] = []
for (const { fen, moves } of studies) {
  const steps = moves.split(' ')
  const line = toMateLine(fen, steps)
  if (line && !known.has(moves) && !known.has(steps.map(turnMove).join(' '))) lines.push(line)
  known.add(moves)
}

const ordered = lines.toSorted((a, b) => a.count - b.count || a.choices - b.choices)
const texts = ordered.map(({ text }) => text)
writeFileSync(output, `${JSON.stringify(texts, null, 2)}\n`)
console.log(`${lines.length} of ${studies.length} studies`)
