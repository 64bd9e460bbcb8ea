/*
 * Checks how the moves that could be played in place of another become numbered rows, stars, icons
 * and arrows. A panel with two moves in the tree and two more that only the engine knows is built
 * anew for most tests. The review passed beside it decides whether all moves are shown or those of
 * one piece.
 */
import { expect, it } from 'vitest'
import { applyEngineInfo, type EngineInfo } from '@/core/evaluation/engineInfo'
import { ScoreType } from '@/core/evaluation/score'
import { Xiangqi } from '@/core/game/xiangqi'
import { applyLocale } from '@/locales'
import { candidateArrows } from './candidateArrows'
import {
  type CandidateRow,
  candidateRows,
  rowIconKind,
  rowMeta,
  starredMoves,
  starredRowMoves,
} from './candidateRows'
import { buildMovePanelData, type MovePanelData } from './movePanelData'
import type { MovePanelReview } from './moveReview'

/**
 * With no kind, a piece label and pieceOnlyMove off, the piece segment is in force. Tests override
 * single fields to change that.
 */
const PIECE_REVIEW: MovePanelReview = {
  kind: null,
  coach: null,
  title: '',
  titleColor: '',
  segment: 'piece',
  pieceLabel: 'C',
  pieceLoading: false,
  engineReady: true,
  hasPieceResult: false,
  pieceOnlyMove: false,
  pieceFrom: 'h2',
  mateDelayed: null,
  recommended: null,
}

const CONTEXT = { language: 'en-US', scoreType: ScoreType.ELO, isThoroughDone: () => false }

/** Two first moves in the tree, one of them known to the engine, which has two more. */
function openingPanel(): MovePanelData {
  applyLocale('en-US')
  const game = new Xiangqi()
  const root = game.moveTree
  game.makeMoveByString('h2e2')
  game.makeMoveByString('h9g7')
  game.moveTree.comment = 'Solid'
  game.gotoStart()
  game.makeMoveByString('b0c2')
  game.moveTree.classification = 'blunder'
  game.moveTree.scoreInfo = { depth: 9, score: { cp: 0 }, winPercent: 70 }
  root.scoreInfo = { depth: 9, score: { cp: 0 }, winPercent: 60 }
  // h2e2 is in the tree already, so it lends its row the 60 and gets no second row. Of the two
  // c3c4 entries the first counts, and g3g4 stays listed without a percentage.
  root.engineMoves = [
    { move: 'h2e2', score: { cp: 0 }, winPercent: 60 },
    { move: 'c3c4', score: { cp: 0 }, winPercent: 59.5, accepted: false },
    { move: 'c3c4', score: { cp: 0 }, winPercent: 1 },
    { move: 'g3g4', score: null },
  ]
  const panel = buildMovePanelData(game.moveTree, CONTEXT)
  if (!panel) throw new Error('A move has a panel')
  return panel
}

const labelsOf = (rows: CandidateRow[]) =>
  rows.map((row) =>
    row.kind === 'loading' ? row.key : `${row.index} ${row.name} ${row.winPercent}`,
  )

it('counts the moves of the tree and goes on with those that only the engine knows', () => {
  const panel = openingPanel()
  const rows = candidateRows(panel, null)
  const starred = starredRowMoves(panel, null, rows)
  expect(panel).toMatchObject({ name: 'N8+7', winBefore: 60, winAfter: 30, badgeKind: 'blunder' })
  expect(labelsOf(rows)).toEqual(['1 C2=5 60', '2 N8+7 30', '3 P7+1 59.5', '4 P3+1 null'])
  // A move's own badge goes before the star. c3c4 is starred at 59.5 against 60 though it wasn't
  // accepted, which only makes its arrow faint.
  expect(rows.map((row) => rowIconKind(row, starred))).toEqual(['best', 'blunder', 'best', null])
  expect(rows.map((row) => (row.kind === 'tree' ? rowMeta(row) : null))).toEqual([
    ['1 note'],
    [],
    null,
    null,
  ])
  expect(candidateArrows(panel, null, 'c3c4')).toMatchObject([
    { index: 1, kind: 'tree', current: false, best: true, highlighted: false },
    { index: 2, kind: 'tree', current: true, best: false, highlighted: false },
    { index: 3, kind: 'engine', faint: true, best: true, highlighted: true },
    { index: 4, kind: 'engine', faint: false, best: false, highlighted: false },
  ])
})

it('gives the best move the same percentage as the position in which it was found', () => {
  const game = new Xiangqi()
  // The percentage expected below is wins plus half the draws: (320 + 661 / 2) / 10 = 65.05.
  const line: EngineInfo = { depth: 16, score: { cp: 108 }, wdl: [320, 661, 19], pv: 'h2e2' }
  applyEngineInfo(game.moveTree, line, ScoreType.ELO, { recordEngineMove: true })
  game.makeMoveByString('b0c2')
  const panel = buildMovePanelData(game.moveTree, CONTEXT)
  expect(panel?.winBefore).toBeCloseTo(65.05)
  expect(panel?.engineMoves[0].winPercent).toBe(panel?.winBefore)
})

it('shows the moves of one piece, and its best one in any case', () => {
  const panel = openingPanel()
  const recommended = { move: 'h2d2', name: 'C2=6', winPercent: 55 }
  const rowsFor = (review: Partial<MovePanelReview>) =>
    labelsOf(candidateRows(panel, { ...PIECE_REVIEW, ...review }))
  // h2d2 is not among the rows that start on h2, so it is added without a number. While no
  // recommendation is there yet, a loading row takes its place. With pieceOnlyMove the segment is
  // off, and all four rows return.
  expect(rowsFor({ recommended })).toEqual(['1 C2=5 60', 'null C2=6 55'])
  expect(rowsFor({ pieceLoading: true })).toEqual(['1 C2=5 60', 'p:loading'])
  expect(rowsFor({ pieceOnlyMove: true })).toHaveLength(4)
})

it('marks what is as good as the best move, as far as its worth is known', () => {
  const rows = candidateRows(openingPanel(), null)
  // A percentage passed in goes before the one in the row. Against 60.1, c3c4 is 0.6 behind and
  // drops out, where 0.5 was near enough; h2e2 stays as the best move itself.
  expect([...starredMoves(rows, 'h2e2', 60.1)]).toEqual(['h2e2'])
  expect([...starredMoves(rows, 'g3g4')]).toEqual(['g3g4'])
  expect([...starredMoves(rows, null)]).toEqual([])
})
