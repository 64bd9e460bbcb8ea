/*
 * Checks the two decisions about a board that is to be replaced: which risk it carries, and
 * whether a file from outside has to ask by itself. The rows of the first table overlay a few
 * fields on a harmless board, so each names only what matters to its case. The second table passes
 * its arguments whole.
 */
import { expect, it } from 'vitest'
import { type BoardAtRisk, classifyBoardRisk, needsReplaceConfirm } from './boardRisk'

const FRESH_BOARD: BoardAtRisk = {
  recordId: null,
  readonly: false,
  moveCount: 0,
  manualSave: false,
  treeChanged: false,
  savedMoveCount: 0,
  protectiveEdit: false,
}
/**
 * With 40 saved moves, a board of 43 has 3 to lose, while one of 38 gives -2, which is raised to
 * 0.
 */
const IMPORTED = { recordId: 'a', manualSave: true, savedMoveCount: 40 }

// An explicit `protectiveEdit: undefined` overwrites the `false` of the fresh board, and only then
// does `treeChanged` decide.
it.each<[string, Partial<BoardAtRisk>, object]>([
  ['9 moves of a new game', { moveCount: 9 }, { kind: 'none' }],
  ['10 moves of a new game', { moveCount: 10 }, { kind: 'unsaved', moves: 10 }],
  ['a note in a new game', { protectiveEdit: true }, { kind: 'unsaved', editing: true }],
  ['moves on a file', { external: true, moveCount: 50 }, { kind: 'none' }],
  ['a note on an imported game', { importedDraft: true, protectiveEdit: true }, { editing: true }],
  ["moves on somebody else's game", { readonly: true, moveCount: 50 }, { kind: 'none' }],
  [
    "a note on somebody else's game",
    { readonly: true, protectiveEdit: true },
    { kind: 'readonly' },
  ],
  ['an own game that saves itself', { recordId: 'a', protectiveEdit: true }, { kind: 'none' }],
  ['moves on an imported own game', { ...IMPORTED, treeChanged: true }, { kind: 'none' }],
  [
    'a note on an imported own game',
    { ...IMPORTED, protectiveEdit: true, moveCount: 43 },
    { kind: 'imported', moves: 3 },
  ],
  [
    'an imported own game of which nobody knows more',
    { ...IMPORTED, treeChanged: true, protectiveEdit: undefined, moveCount: 38 },
    { kind: 'imported', moves: 0 },
  ],
])('judges %s', (_, board, risk) => {
  // Compares only the fields that a row names, so a row may leave out `moves` or `kind`.
  expect(classifyBoardRisk({ ...FRESH_BOARD, ...board })).toMatchObject(risk)
})

it.each([
  [{ riskKind: 'unsaved', recordId: null, isDirty: false, hasDraft: true }, false],
  [{ riskKind: 'none', recordId: 'a', isDirty: true, hasDraft: false }, true],
  [{ riskKind: 'none', recordId: 'a', isDirty: false, hasDraft: true }, false],
  [{ recordId: null, isDirty: false, hasDraft: true }, true],
] as const)(
  'has a file from outside ask by itself only where the guard is silent: %j',
  (board, asks) => {
    expect(needsReplaceConfirm(board)).toBe(asks)
  },
)
