import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { translate } from '@/locales'

const UNDO_MS = 6000

/** What would take the place of the game on the board. */
export type BoardReplacement = 'newGame' | 'editBoard' | 'open'

export type BoardGuardRisk =
  | { kind: 'none' }
  /** `editing`: notes, order or start position would be lost, not only moves. */
  | { kind: 'unsaved'; moves: number; editing: boolean }

export interface BoardGuardPrompt {
  kind: BoardReplacement
  risk: Exclude<BoardGuardRisk, { kind: 'none' }>
}

export type BoardGuardAnswer = 'discard' | 'cancel'

/** The screen with the board. */
export interface BoardGuardProvider {
  willReplace: (to: RouteLocationNormalized) => boolean
  assess: () => BoardGuardRisk
  /** Keeps the game as it is; the answer brings it back. */
  snapshot: () => () => void
}

/** Asks before a game that isn't kept anywhere else leaves the board, and can bring it back. */
export const useBoardGuardStore = defineStore('boardGuard', () => {
  const prompt = shallowRef<BoardGuardPrompt | null>(null)
  const undo = shallowRef<{ message: string; run: () => void } | null>(null)
  const provider = shallowRef<BoardGuardProvider | null>(null)
  let resolve: ((answer: BoardGuardAnswer) => void) | null = null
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
   * Asks where something would be lost. Null: the game stays. Else run the answer once the board has
   * been replaced; it offers the way back.
   */
  async function confirmReplacement(kind: BoardReplacement): Promise<(() => void) | null> {
    const screen = provider.value
    const risk = screen?.assess()
    if (!screen || !risk || risk.kind === 'none') return () => {}
    if ((await ask({ kind, risk })) === 'cancel') return null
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
    confirmReplacement,
    offerUndo,
    dismissUndo,
    runUndo,
    register,
    unregister,
  }
})
