/**
 * Measures how positions are read from pictures: on boards, colours and sizes from which the networks
 * didn't learn, in fonts that they know and in others. `PICTURES` sets how many each group has; `FOLDER` measures
 * the pictures of a folder instead.
 */
import { recognizeBoard } from '../server/recognition/recognizeBoard'
import { unpackJpeg } from '../server/recognition/unpackJpeg'
import { GROUPS, picturesIn } from './recognitionPictures.mjs'

const { PICTURES = '100', FOLDER } = process.env
const groups = FOLDER ? [{ name: 'given pictures', pictures: () => picturesIn(FOLDER) }] : GROUPS

for (const { name, pictures } of groups) {
  const results = []
  for await (const { file, rows } of pictures(Number(PICTURES))) {
    const start = performance.now()
    const reading = recognizeBoard(await unpackJpeg(file))
    const ms = performance.now() - start
    results.push({ reading, ms, wrong: rows ? countWrong(reading, rows) : 90 })
  }
  console.log(`${name.padEnd(24)}${name === 'no board' ? refusalsOf(results) : rightsOf(results)}`)
}

function countWrong(reading, rows) {
  if (!reading) return 90
  const found = boardLetters(reading.fen)
  return rows.flat().filter((piece, square) => piece !== found[square]).length
}

function boardLetters(fen) {
  const [board] = fen.replaceAll('/', '').split(' ')
  return board.replace(/\d/g, (gap) => '.'.repeat(Number(gap)))
}

function refusalsOf(results) {
  return `${percent(results, ({ reading }) => !reading)} recognised as such`
}

function rightsOf(results) {
  const sure = results.filter(({ reading }) => reading?.isSure)
  const slowest = Math.max(...results.map(({ ms }) => ms))
  return [
    `${percent(results, ({ wrong }) => wrong === 0)} right`,
    `${percent(results, ({ wrong }) => wrong <= 2)} at most two squares wrong`,
    `${percent(results, (result) => sure.includes(result))} sure`,
    `${percent(sure, ({ wrong }) => wrong === 0)} of these right`,
    `${(slowest / 1000).toFixed(1)} s at most`,
  ].join(', ')
}

function percent(results, isMeant) {
  if (results.length === 0) return '–'
  return `${Math.round((100 * results.filter(isMeant).length) / results.length)} %`
}
