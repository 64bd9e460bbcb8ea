import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { latestOnly } from '@/core/latestOnly'
import { translate } from '@/locales'

const UNDO_MS = 6000

/** What would take the place of the game on the board. */
export type BoardReplacement = 'newGame' | 'editBoard' | 'import' | 'recognize' | 'open'

export interface BoardGuardRisk {
  /**
   * `readonly`: changes to somebody else's record. `imported`: changes to an own one that aren't saved.
   * `unsaved`: a game that is no record.
   */
  kind: 'none' | 'readonly' | 'imported' | 'unsaved'
  /** How many moves would be lost; also a few that nobody is asked about. */
  moves: number
  /** Notes, the order of moves or the start position would be lost, not only moves. */
  editing?: boolean
  /** The server takes the changes of this record no more: they need a new one. */
  refused?: boolean
}

export interface BoardGuardPrompt {
  /** `reopen`: what became of the same record elsewhere. */
  kind: BoardReplacement | 'leave' | 'reopen'
  risk: BoardGuardRisk
}

export type BoardGuardAnswer = 'save' | 'discard' | 'cancel'

/** The screen with the board. */
export interface BoardGuardProvider {
  willReplace: (to: RouteLocationNormalized) => boolean
  /** Saves what saves itself, so that only the rest is asked about. */
  flush: () => Promise<void>
  assess: () => BoardGuardRisk
  /** Keeps the game as it is; the answer brings it back. */
  snapshot: () => () => void
  /** Has the user save a game that isn't a record of theirs. `goOn` runs once that is done. */
  save: (risk: BoardGuardRisk, goOn: () => void) => void
  /** The user doesn't want a game that isn't a record of theirs. It may stay on the board for now. */
  giveUp: () => void
  /** These two answer whether the changes to an own record are out of the way. */
  saveHeld: () => Promise<boolean>
  discardHeld: (kind: BoardGuardPrompt['kind']) => Promise<boolean>
}

/** Whether it is only about moves of a game that is no record. The question names their number. */
export const isAboutMoves = ({ kind, editing }: BoardGuardRisk) => kind === 'unsaved' && !editing

/** Asks before a game that isn't kept anywhere else leaves the board, and can bring it back. */
export const useBoardGuardStore = defineStore('boardGuard', () => {
  const prompt = shallowRef<BoardGuardPrompt | null>(null)
  const undo = shallowRef<{ message: string; run: () => void } | null>(null)
  const provider = shallowRef<BoardGuardProvider | null>(null)
  let resolve: ((answer: BoardGuardAnswer) => void) | null = null
  const ways = latestOnly()
  let wayPath = ''
  let undoTimer: ReturnType<typeof setTimeout> | undefined

  /** A question that is still open counts as cancelled. */
  function ask(question: BoardGuardPrompt): Promise<BoardGuardAnswer> {
    answer('cancel')
    prompt.value = question
    return new Promise((settle) => {
      resolve = settle
    })
  }

  function answer(choice: BoardGuardAnswer): void {
    const settle = resolve
    resolve = null
    prompt.value = null
    settle?.(choice)
  }

  /**
   * Whoever goes another way while a question about one is open doesn't want that any more. The answer tells whether
   * the way that begins now is still the one that is wanted.
   */
  function beginWay(path: string): () => boolean {
    // The query of an address may change on its own.
    if (path === wayPath) return ways.ticket()
    wayPath = path
    const isLatest = ways.begin()
    if (prompt.value?.kind === 'open' || prompt.value?.kind === 'leave') answer('cancel')
    return isLatest
  }

  function offerUndo(message: string, run: () => void): void {
    dismissUndo()
    undo.value = { message, run }
    undoTimer = setTimeout(dismissUndo, UNDO_MS)
  }

  function dismissUndo(): void {
    clearTimeout(undoTimer)
    undo.value = null
  }

  function runUndo(): void {
    const run = undo.value?.run
    dismissUndo()
    run?.()
  }

  /**
   * Asks about a game that would be lost. False: it stays, or is being saved first, and `again` repeats
   * what was asked for after that.
   */
  async function mayLose(question: BoardGuardPrompt, again: () => void): Promise<boolean> {
    const screen = provider.value
    const choice = await ask(question)
    if (!screen || choice === 'cancel') return false
    const { kind, refused } = question.risk
    if (choice === 'discard') {
      if (kind === 'imported') return screen.discardHeld(question.kind)
      screen.giveUp()
      return true
    }
    if (kind === 'imported' && !refused) return screen.saveHeld()
    screen.save(question.risk, again)
    return false
  }

  /**
   * Asks where something would be lost. Null: the game stays, or `again` comes after it is saved. Else
   * run the answer once the board has been replaced; it offers the way back.
   */
  async function confirmReplacement(
    kind: BoardReplacement,
    again: () => void,
  ): Promise<(() => void) | null> {
    const screen = provider.value
    if (!screen) return () => {}
    await screen.flush()
    const risk = screen.assess()
    const isAsked = risk.kind !== 'none'
    if (isAsked && !(await mayLose({ kind, risk }, again))) return null
    const canComeBack = isAsked ? isAboutMoves(risk) : risk.moves > 0
    if (!canComeBack) return () => {}
    const restore = screen.snapshot()
    return () => offerUndo(translate(`boardGuard.done.${kind}`), restore)
  }

  function register(screen: BoardGuardProvider): void {
    provider.value = screen
  }

  function unregister(screen: BoardGuardProvider): void {
    if (provider.value === screen) provider.value = null
  }

  return {
    prompt,
    undo,
    provider,
    ask,
    answer,
    beginWay,
    wayTicket: ways.ticket,
    mayLose,
    confirmReplacement,
    offerUndo,
    dismissUndo,
    runUndo,
    register,
    unregister,
  }
})
