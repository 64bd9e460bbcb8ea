/*
 * Holds one game with its engine switches, deal mode and record link, and writes them to local
 * storage as one JSON text. Code that changes the game in place has to call `touch`, which raises
 * `revision` and saves after a pause, while the switches save through a watcher. `restore` reads
 * the text back through `readGame` and `adopt`, or sets the unreadable text aside and starts anew.
 * Every way to a new game passes through `loadGame`, which resets the switches, so saved ones are
 * set after it.
 */
import { defineStore } from 'pinia'
import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { type JsonObject, isJsonObject } from '@/core/records/jsonValue'
import { JieqiGame } from '@/core/jieqi/jieqiGame'
import { jieqiGameFromTree, jieqiGameToTree } from '@/core/jieqi/jieqiRecord'
import type { JieqiMeta } from '@/core/jieqi/recordText'
import { jieqiMoveName, jieqiSquareFromName } from '@/core/jieqi/squares'
import type { PlainMoveNode } from '@/core/types'
import { readStoredJson, readStoredText, writeStoredText } from '@/services/keyValueStorage'

const STORAGE_KEY = 'pikafish_jieqi'
/** Here a game that can't be read waits for a version that can. */
const UNREADABLE_KEY = 'pikafish_jieqi_unreadable'
const SAVE_DELAY_MS = 400

/** Manually dealt pieces are named when they are turned. */
export type JieqiDealMode = 'random' | 'manual'

interface StoredJieqi {
  node: PlainMoveNode
  meta: JieqiMeta
  dealMode: JieqiDealMode
  /** The moves from the start to the position that was shown. */
  path: string[]
  enginePlayRed: boolean
  enginePlayBlack: boolean
  engineAnalyze: boolean
  recordId: string | null
  recordMeta: JsonObject | null
  view: JsonObject
}

interface LoadOptions {
  dealMode?: JieqiDealMode
  recordId?: string | null
  recordMeta?: JsonObject | null
}

/** The current game of covered pieces, kept on this device. */
export const useJieqiStore = defineStore('jieqi', () => {
  /** Changes in place, so `revision` tells of them. */
  const game = shallowRef<JieqiGame | null>(null)
  const revision = ref(0)
  const enginePlayRed = ref(false)
  const enginePlayBlack = ref(false)
  const engineAnalyze = ref(false)
  const dealMode = ref<JieqiDealMode>('random')
  const recordId = ref<string | null>(null)
  const recordMeta = shallowRef<JsonObject | null>(null)
  const view = shallowRef<JsonObject>({})
  let saveTimer: ReturnType<typeof setTimeout> | undefined

  /** Follows every change of the game. */
  function touch(): void {
    // The shallow ref doesn't notice moves played inside the game, so readers depend on this
    // number. Each call also restarts the timer: three moves within 400 ms lead to one write.
    revision.value += 1
    clearTimeout(saveTimer)
    saveTimer = setTimeout(save, SAVE_DELAY_MS)
  }

  function flush(): void {
    clearTimeout(saveTimer)
    save()
  }

  function save(): void {
    // Before `restore` there is no game, and a switch that changes then must not overwrite the
    // stored one.
    if (!game.value) return
    try {
      writeStoredText(STORAGE_KEY, JSON.stringify(toStored(game.value)))
    } catch (error) {
      console.warn('[jieqi] The game could not be stored', error)
    }
  }

  function toStored(kept: JieqiGame): StoredJieqi {
    return {
      ...jieqiGameToTree(kept),
      dealMode: dealMode.value,
      path: kept.path().flatMap(({ move }) => (move ? [jieqiMoveName(move)] : [])),
      enginePlayRed: enginePlayRed.value,
      enginePlayBlack: enginePlayBlack.value,
      engineAnalyze: engineAnalyze.value,
      recordId: recordId.value,
      recordMeta: recordMeta.value,
      view: view.value,
    }
  }

  function newGame(mode = dealMode.value): void {
    // A manual deal starts with 90 zeros, one for each square of the 9 by 10 board. Otherwise
    // `JieqiGame.standard` gets no identities and deals by itself.
    const identities = mode === 'manual' ? new Uint8Array(90) : undefined
    loadGame(JieqiGame.standard({ identities }), { dealMode: mode })
  }

  function loadGame(next: JieqiGame, options: LoadOptions = {}): void {
    game.value = next
    // A missing deal mode keeps the present one, but a missing record id or meta becomes null, so
    // that the new game isn't linked to the record of the former one.
    dealMode.value = options.dealMode ?? dealMode.value
    recordId.value = options.recordId ?? null
    recordMeta.value = options.recordMeta ?? null
    enginePlayRed.value = false
    enginePlayBlack.value = false
    engineAnalyze.value = false
    touch()
  }

  /** Brings the game of the last visit back, or begins a new one. */
  function restore(): void {
    // A second call leaves the game in play alone.
    if (game.value) return
    const stored = readStoredJson(STORAGE_KEY)
    const restored = isStoredGame(stored) ? readGame(stored) : null
    if (isStoredGame(stored) && restored) adopt(restored, stored)
    else startAnew()
  }

  function adopt(restored: JieqiGame, stored: Partial<StoredJieqi>): void {
    loadGame(restored, {
      dealMode: stored.dealMode === 'manual' ? 'manual' : 'random',
      recordId: stored.recordId,
      recordMeta: stored.recordMeta,
    })
    // These come after `loadGame`, which has just turned them off. The watcher runs once this code
    // is through, so it saves the final values.
    enginePlayRed.value = Boolean(stored.enginePlayRed)
    enginePlayBlack.value = Boolean(stored.enginePlayBlack)
    engineAnalyze.value = Boolean(stored.engineAnalyze)
    view.value = isJsonObject(stored.view) ? stored.view : {}
  }

  function startAnew(): void {
    // The raw text is copied first, because the save that `newGame` sets off replaces it. It is
    // null when nothing was stored.
    const unreadable = readStoredText(STORAGE_KEY)
    if (unreadable !== null) writeStoredText(UNREADABLE_KEY, unreadable)
    newGame('random')
  }

  watch([enginePlayRed, enginePlayBlack, engineAnalyze, dealMode], save)
  // Leaving the page within the 400 ms would otherwise lose the last change.
  window.addEventListener('pagehide', flush)
  onScopeDispose(() => {
    window.removeEventListener('pagehide', flush)
    clearTimeout(saveTimer)
  })

  return {
    game,
    revision,
    enginePlayRed,
    enginePlayBlack,
    engineAnalyze,
    dealMode,
    recordId,
    recordMeta,
    view,
    touch,
    newGame,
    loadGame,
    restore,
    flush,
  }
})

type StoredGame = Partial<StoredJieqi> & Pick<StoredJieqi, 'node'>

/**
 * Only the node is checked here. The other fields may be missing or odd, so `adopt` and `readGame`
 * handle them one by one.
 */
function isStoredGame(stored: unknown): stored is StoredGame {
  return isJsonObject(stored) && isJsonObject(stored.node)
}

/** The game at the move that was shown; at its start when the way there is broken; null for no game. */
function readGame({ node, meta, path = [] }: StoredGame): JieqiGame | null {
  try {
    const { game } = jieqiGameFromTree(node, meta)
    try {
      // For "a3a4" the start is read from the whole name and the target from the rest, "a4". A
      // move that can't be played ends in the inner catch, which keeps the tree and gives up only
      // the place in it.
      for (const move of path)
        game.play(jieqiSquareFromName(move), jieqiSquareFromName(move.slice(2)))
    } catch {
      game.toStart()
    }
    return game
  } catch {
    return null
  }
}
