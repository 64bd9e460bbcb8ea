/**
 * Compares the scores in the files of selfplay.mjs with the way the games ended:
 *   node wasm-engine/tuning/calibrate.mjs FILE...
 * and says, for each stage of the game, by what the scores would have to be multiplied to be true, and
 * how many of the undecided games were drawn. Both belong into assembly/score.ts.
 */
import { readFileSync } from 'node:fs'
import { RECORD } from './game.mjs'

const STAGES = [
  ['openings and middle games', 16, 32],
  ['endings', 2, 15],
]

function readPosition(data, at) {
  let pieces = 0
  for (let i = at; i < at + 45; i++) pieces += ((data[i] & 15) > 0) + (data[i] > 15)
  return { pieces, points: data[at + 46] / 2, score: data.readInt16LE(at + 47) }
}

const expected = (score) => 1 / (1 + 10 ** (-score / 400))

function errorOf(positions, factor) {
  return positions.reduce(
    (sum, { points, score }) => sum + (expected(score * factor) - points) ** 2,
    0,
  )
}

function bestFactor(positions) {
  const factors = Array.from({ length: 76 }, (_, index) => 0.5 + index * 0.02)
  const errors = factors.map((factor) => errorOf(positions, factor))
  return factors[errors.indexOf(Math.min(...errors))]
}

/** A game that could end either way could have been drawn, too. */
function drawnShare(positions) {
  const even = positions.filter(({ score }) => Math.abs(score) < 100)
  return even.filter(({ points }) => points === 0.5).length / even.length
}

const positions = process.argv.slice(2).flatMap((file) => {
  const data = readFileSync(file)
  return Array.from({ length: data.length / RECORD }, (_, i) => readPosition(data, i * RECORD))
})
for (const [name, least, most] of STAGES) {
  const some = positions.filter(({ pieces }) => pieces >= least && pieces <= most)
  const [factor, drawn] = [bestFactor(some), drawnShare(some)].map((share) => share.toFixed(2))
  console.log(`${name}: ${some.length} positions, scores x ${factor}, drawn ${drawn}`)
}
