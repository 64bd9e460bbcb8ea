/**
 * Keeps the mating studies whose solutions the engine finds too:
 * node confirmMates.mjs BUILD STUDIES CONFIRMED. Both files list { fen, moves }.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { createPlayer } from './player.mjs'

/** Positions that the engine may look at, tried one after the other until it finds the mate. */
const PATIENCE = [4_000, 30_000, 250_000, 2_000_000]

const [build, studiesFile, confirmedFile] = process.argv.slice(2)
const { run } = await createPlayer(build)
const studies = JSON.parse(readFileSync(studiesFile, 'utf8'))
const confirmed = studies.filter(({ fen, moves }) => isConfirmed(fen, moves.split(' ')))
writeFileSync(confirmedFile, JSON.stringify(confirmed))
console.log(`${confirmed.length} of ${studies.length} studies`)

/**
 * The engine must find the same mate after each of red's moves and at the start, so that no defence
 * lasts longer and no attack is shorter. It goes from the end to the start: what it found stays in its
 * memory and shows it the way.
 */
function isConfirmed(fen, moves) {
  run('ucinewgame')
  const count = (moves.length + 1) / 2
  for (let left = 1; left < count; left += 1) {
    const played = moves.slice(0, moves.length - 2 * left)
    if (!findsMate(`fen ${fen} moves ${played.join(' ')}`, -left)) return false
  }
  return findsMate(`fen ${fen}`, count)
}

function findsMate(position, expected) {
  run(`position ${position}`)
  return PATIENCE.some((nodes) => {
    const report = run(`go nodes ${nodes}`).findLast((line) => line.includes(' score '))
    return report?.includes(` score mate ${expected} `)
  })
}
