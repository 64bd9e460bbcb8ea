/*
 * Checks which notation `sniffRecordText` sees in a pasted text, how many moves it counts there,
 * and that long repetitive input doesn't slow it down.
 */
import { expect, it } from 'vitest'
import { sniffRecordText } from './recordTextKind'

const BOARD = 'rheakaehr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RHEAKAEHR'

it.each([
  ['https://example.com/#/r/1 [Event "x"]', 'link', 0],
  ['[DhtmlXQ]\n[DhtmlXQ_movelist]77477062[/DhtmlXQ_movelist]', 'dhtmlxq', 2],
  ['  [Event "a1b2 c3d4"]\n1. H2-E2 h9g7', 'pgn', 2],
  ['[Red "甲"]\n1. 炮二平五 馬８進７ a1b2', 'pgn', 2],
  [`“${BOARD} w moves h2e2`, 'fen', 1],
  ['炮八平五 马２进３ 前车进一 三兵平四', 'chinese', 4],
  ['1.h2e2,H9-G7', 'iccs', 2],
  ['1. 炮二平五 马8进7 2. 马二进三\n另有兵七进一的走法。\n2. …… 车9平8', 'chinese', 4],
  ['1. C2=5 n8+7 2. N2+3', 'wxf', 3],
  ['1. P2-5 M8.7 2. M2.3', 'vietnamese', 3],
  ['xh2e2 h2e25 on p2-5', 'unknown', 0],
  [`${BOARD}/9`, 'unknown', 0],
])('takes %j for %s, however often it is asked', (text, kind, moves) => {
  // Some patterns carry the `g` flag, and `test` on such a pattern would remember where it
  // stopped. Three equal answers show that no state is kept between calls.
  const answers = [1, 2, 3].map(() => sniffRecordText(text))
  expect(answers).toEqual(answers.map(() => ({ kind, moves })))
})

it('says nothing of a text that is empty or very long', () => {
  expect(sniffRecordText(' \n')).toBeNull()
  // One character more than the limit of 200 * 1024.
  expect(sniffRecordText('a'.repeat(204_801))).toBeNull()
})

/** Each of them once made a pattern try every place with every length. */
it.each(['[', '[a ', 'a/', ' ', '\n[a "', '1/', '前'])(
  'is quick with %j, over and over',
  (part) => {
    // At 204,002 characters the text stays below the limit, so it is really searched. The outer x
    // keeps the spaces from being trimmed away.
    expect(sniffRecordText(`x${part.repeat(204_000 / part.length)}x`)).toEqual({
      kind: 'unknown',
      moves: 0,
    })
  },
)
