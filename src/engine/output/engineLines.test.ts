/*
 * Feeds sample engine lines to the parsers and compares the whole results, odd and cut-off lines
 * included. The two tables cover "info" and "option" lines, and a short test covers memory clamps.
 * The last group follows a refused position from the raw line through its record to the problem
 * and to the sentence that the user reads. The tests share no state of their own, but the last one
 * sets the global locale.
 */
import { describe, expect, it } from 'vitest'
import { i18n, translate } from '@/locales'
import {
  isPositionRejection,
  parseCriticalErrorLine,
  parseEngineError,
  parseEngineErrorLine,
} from './engineErrors'
import { parseMemclamp } from './memoryClamp'
import { parseUciInfo } from './uciInfo'
import { parseUciOption } from './uciOptions'
import { positionRejectedText, toUnsupportedProblem } from './unsupportedPosition'

// The odd rows fix how bad input is read: a score without "cp" or "mate" counts as cp, a "wdl"
// with two numbers is left out while the "pv" behind it is still found, and "nodes" without a
// value gives nothing. After "string", words like "pv" and "depth" are plain text.
it.each([
  [
    'info depth 12 seldepth 18 multipv 2 score cp -35 upperbound nodes 9 nps 8 hashfull 1 time 7 pv h2e2 h9g7',
    {
      depth: 12,
      seldepth: 18,
      multipv: 2,
      score: { cp: -35 },
      upperbound: true,
      nodes: 9,
      nps: 8,
      hashfull: 1,
      time: 7,
      pv: 'h2e2 h9g7',
    },
  ],
  ['info score mate -3 wdl 0 0 1000', { score: { mate: -3 }, wdl: [0, 0, 1000] }],
  ['info score 7 wdl 1 2 pv a0a1', { score: { cp: 7 }, pv: 'a0a1' }],
  [
    'info depth 20 currmove h2e2 currmovenumber 3',
    { depth: 20, currmove: 'h2e2', currmovenumber: 3 },
  ],
  ['info string pv depth 4', { string: 'pv depth 4' }],
  ['info nodes', {}],
])('reads "%s"', (line, info) => {
  expect(parseUciInfo(line)).toEqual(info)
})

// In the row named "max min" those words belong to the name, since only "type" ends it. "Sky Rule"
// shows that a choice may hold blanks, "<empty>" becomes an empty string, and an option without a
// type gives null.
it.each([
  [
    'option name Skill Level type spin default 20 min 0 max 20',
    { name: 'Skill Level', type: 'spin', default: 20, min: 0, max: 20 },
  ],
  [
    'option name Repetition Rule type combo default AsianRule var AsianRule var Sky Rule',
    {
      name: 'Repetition Rule',
      type: 'combo',
      default: 'AsianRule',
      vars: ['AsianRule', 'Sky Rule'],
    },
  ],
  [
    'option name max min type string default <empty>',
    { name: 'max min', type: 'string', default: '' },
  ],
  [
    'option name Ponder type check default false',
    { name: 'Ponder', type: 'check', default: false },
  ],
  ['option name Clear Hash type button', { name: 'Clear Hash', type: 'button', default: null }],
  ['option name Nothing', null],
])('reads "%s"', (line, option) => {
  expect(parseUciOption(line)).toEqual(option)
})

it('reads memory clamps of the two options that take memory', () => {
  const line = 'info string memclamp option=Hash requested=512 actual=256'
  expect(parseMemclamp(line)).toEqual({ option: 'Hash', requested: 512, actual: 256 })
  // The same line with another option name must give null, although both numbers are still
  // readable.
  expect(parseMemclamp(line.replace('Hash', 'MultiPV'))).toBeNull()
})

describe('refused positions', () => {
  // Builds the record from a full line, so the code and fields come from the reason just as they
  // do with real output.
  const critical = (reason: string) =>
    parseCriticalErrorLine(`CRITICAL ERROR: Command \`position fen x\` failed. Reason: ${reason}`)

  // The turn matters for the capturable king: with black to move it is the red king that is
  // attacked, with red to move the black one. The "dragons" row is still a refusal of the
  // position, but an unknown piece leaves no problem to name.
  it.each([
    ['Invalid FEN. More than 32 pieces on the board.', 'b', { code: 'tooManyPieces' }],
    ['Invalid FEN. Too short.', 'w', { code: 'invalidFen' }],
    [
      'Unsupported position. WHITE has more than 5 pawns.',
      'w',
      { code: 'pieceCount', side: 'w', piece: '兵', limit: 5 },
    ],
    [
      'Unsupported position. BLACK advisor(s) on invalid positions.',
      'w',
      { code: 'pieceOffSquare', side: 'b', piece: '士' },
    ],
    ['Unsupported position. King can be captured.', 'b', { code: 'redKingAttacked' }],
    ['Unsupported position. King can be captured.', 'w', { code: 'blackKingAttacked' }],
    ['Unsupported position. Incorrect number of kings.', 'w', { code: 'kingCount' }],
    ['Illegal move: h2h9', 'w', { code: 'illegalMove', move: 'h2h9' }],
    ['Unsupported position. WHITE has more than 5 dragons.', 'w', null],
  ])('knows what "%s" means with %s to move', (reason, turn, problem) => {
    const record = critical(reason)
    expect(isPositionRejection(record)).toBe(true)
    expect(toUnsupportedProblem(record, `9/9 ${turn}`)).toEqual(problem)
    // This record has neither code nor fields, so the same problem has to be found from the
    // reason's text.
    const snapshot = { command: 'position [redacted] ', reason }
    expect(toUnsupportedProblem(snapshot, `9/9 ${turn}`)).toEqual(problem)
  })

  it('tells other refusals apart', () => {
    expect(parseEngineError('No memory')).toEqual({ code: null, fields: {} })
    // The command is a position here too, but neither a code nor the wording marks the reason as a
    // refusal of it.
    expect(isPositionRejection(critical('std::bad_alloc'))).toBe(false)
    // The code is known, yet the record doesn't count because the command is "go".
    const line = 'info string ERROR command=go code=invalid_go_argument arg=depth message=No.'
    expect(isPositionRejection(parseEngineErrorLine(line))).toBe(false)
  })

  it('words the problem in the language of the user', () => {
    i18n.global.locale.value = 'en-US'
    const record = parseEngineErrorLine(
      'info string ERROR command=position code=piece_count side=black piece=rook limit=2 message=Too many.',
    )
    const context = { t: translate, language: 'en-US' }
    // The sentence is built from the code and the fields. The engine's own "Too many." doesn't
    // show up in it.
    expect(positionRejectedText(toUnsupportedProblem(record), context)).toBe(
      'The engine cannot handle this position: Black has more than 2 R',
    )
    // Without a problem a general sentence has to be there; more text may stand around it.
    expect(positionRejectedText(null, context)).toContain('The engine rejected this position.')
  })
})
