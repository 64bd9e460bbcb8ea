/*
 * Follows a study card through its life: read from a record, used to judge answers, then enlarged
 * by what a search found. The sample card gives h2e2 60, b2e2 58 and a0a1 40 percent, and many
 * expected numbers below follow from these. Updates are checked by laying them over the record and
 * reading the card again.
 */
import { describe, expect, test } from 'vitest'
import { START_FEN } from '@/core/board/position'
import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { studyCard } from '../../../tests/support/studyCard'
import { addEvaluationToCard, addThoroughResultToCard } from './cardUpdate'
import { assessCardMove, buildAnswerRows, fenAfterMove, isAcceptableWin } from './gradeAnswer'
import { cardFromRecord, type ReadableCard } from './studyCard'

const cardRecord = (sketch?: Parameters<typeof studyCard>[0]) =>
  sampleRecord({ id: 'card', ...studyCard(sketch) })

/**
 * Throwing on a broken card narrows the type, so the tests can use the fields that only a readable
 * card has.
 */
function readable(record = cardRecord()): ReadableCard {
  const card = cardFromRecord(record)
  if (card.broken) throw new Error('The card is broken')
  return card
}

describe('a card out of its record', () => {
  test('knows its right answers and what each move leaves', () => {
    // The repeated move and the number 7 must both fall out of the list.
    const card = readable(cardRecord({ meta: { accept_moves: ['h2e2', 'b2e2', 'b2e2', 7] } }))
    expect(card.acceptMoves).toEqual(['h2e2', 'b2e2'])
    expect(card.wins).toEqual({ h2e2: 60, b2e2: 58, a0a1: 40 })
    expect(card.side).toBe('w')
  })

  test('takes its best move for the only right answer where none is named', () => {
    expect(readable().acceptMoves).toEqual(['h2e2'])
  })

  test.each(['', 'no tree'])('is broken with the tree "%s"', (moveTree) => {
    const record = cardRecord()
    // Only the tree's text is spoilt, the meta stays; even so no right answers are taken from it.
    const content = record.content && { ...record.content, moveTree }
    expect(cardFromRecord({ ...record, content })).toMatchObject({ broken: true, acceptMoves: [] })
  })
})

describe('an answer', () => {
  // The loss is 60 less what the move leaves. Being accepted depends on the card's list alone:
  // b2e2 loses just 2 and still isn't accepted. A move without a percentage gets neither grade nor
  // loss.
  test.each([
    ['h2e2', true, 'best', 0],
    ['b2e2', false, 'excellent', 2],
    ['a0a1', false, 'blunder', 20],
    ['i0i1', false, null, null],
  ])('%s is judged by what is known', (played, accepted, grade, loss) => {
    expect(assessCardMove(readable(), played)).toMatchObject({ accepted, grade, loss })
  })

  test('is good enough below a loss of five', () => {
    const card = readable()
    // From 60, a loss of 4.9 passes and one of exactly 5 doesn't; an unknown percentage gives no
    // verdict.
    expect([55.1, 55, null].map((win) => isAcceptableWin(card, win))).toEqual([true, false, null])
  })

  test('leads to the position with the other side to move', () => {
    expect(fenAfterMove(readable(), 'h2e2')).toMatch(/1C2C4\/9\/RNBAKABNR b$/)
    expect(fenAfterMove(readable(), '')).toBe(START_FEN)
  })
})

test('of the weak moves only those are listed that there is room for, and the own one', () => {
  const weak = { a3a4: 30, c3c4: 29, e3e4: 28, g3g4: 27, i3i4: 26 }
  const wins = { h2e2: 60, b2e2: 58, a0a1: 40, ...weak }
  const record = cardRecord({ wins, meta: { accept_moves: ['h2e2', 'b2e2'] } })
  const movesOf = (playedUci?: string) =>
    buildAnswerRows(readable(record), { playedUci }).map((row) => row.move)
  const always = ['h2e2', 'b2e2', 'a0a1']
  // Six rows is the default limit, which leaves out g3g4 and i3i4.
  expect(movesOf()).toEqual([...always, 'a3a4', 'c3c4', 'e3e4'])
  // The user's own move takes one of the six places although it is the weakest, so e3e4 with 28
  // gives way to i3i4 with 26. The order still follows the percentages.
  expect(movesOf('i3i4')).toEqual([...always, 'a3a4', 'c3c4', 'i3i4'])
})

describe('what a search found', () => {
  test('joins the card, whose own words and analysis stay readable', () => {
    const record = cardRecord({ meta: { note: 'mine' } })
    // A deep copy, because a change inside the nested content would otherwise show on both sides
    // of the comparison.
    const before = structuredClone(record)
    const evaluation = { move: 'c3c4', score: { cp: 40 }, depth: 12, winPercent: 57.26 }
    const update = addEvaluationToCard(cardFromRecord(record), { ...evaluation, accepted: true })
    expect(record).toEqual(before)
    expect(update?.meta).toMatchObject({
      note: 'mine',
      accept_moves: ['h2e2', 'c3c4'],
      move_win_rates: { c3c4: 57.3 },
    })

    // The update replaces meta and content whole, as if it had been stored.
    const card = readable({ ...record, ...update })
    expect(card.candidates.map((row) => row.move)).toEqual(['h2e2', 'b2e2', 'a0a1', 'c3c4'])
    expect(card.wins.c3c4).toBe(57.3)
    // Depth 12 is below the card's thorough depth, so its analysis no longer counts as complete.
    expect(moveTreeFromContent(update?.content)?.thoroughTruncated).toBe(true)
  })

  test('replaces the solution when all candidates were searched', () => {
    const rows = [
      { move: 'b2e2', score: { cp: 90 }, winPercent: 62.04, accepted: true },
      { move: 'h2e2', score: { cp: 80 }, winPercent: 61 },
      { move: 'g3g4', score: { cp: 10 }, winPercent: 50, accepted: false },
    ]
    const record = cardRecord()
    const update = addThoroughResultToCard(cardFromRecord(record), rows, { depth: 18 })
    const card = readable({ ...record, ...update })
    // The best move changes to b2e2 and 62.04 is rounded to 62. The old answer h2e2 stays accepted
    // and keeps its place in front.
    expect(card).toMatchObject({
      bestMove: 'b2e2',
      winBefore: 62,
      thoroughDepth: 18,
      acceptMoves: ['h2e2', 'b2e2'],
    })
  })

  test('changes nothing where there is nothing to store', () => {
    const card = readable()
    // No rows means no best move to store, and a missing score can't be judged.
    expect(addThoroughResultToCard(card, [], {})).toBeNull()
    expect(addEvaluationToCard(card, { move: 'c3c4', score: null })).toBeNull()
  })
})
