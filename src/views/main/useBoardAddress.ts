import { nextTick, watch } from 'vue'
import { type RouteLocationNormalized, useRoute, useRouter } from 'vue-router'
import { ValidateFen } from '@/core/board/position'
import { BOARD_ROUTE_NAMES } from '@/services/boardRouteNames'
import { useAuthStore } from '@/stores/auth'
import { useBoardGuardStore } from '@/stores/boardGuard'
import { whenBackOnline } from '@/stores/net'
import { readingRoute, type ReadingSpec } from '@/stores/reading/readingRoutes'
import { type BoardTarget, boardTarget, fenOfRoute, isLibraryPath } from './game/boardAddress'
import type { Reading } from './reading/useReading'
import type { CloudRecord } from './record/useCloudRecord'
import type { LastKept } from './saving/useLastKept'

export interface BoardAddressOptions {
  record: CloudRecord
  lastKept: Pick<LastKept, 'change' | 'hasNewFindings'>
  /** Answers false, and leaves the board alone, where the text is no position. */
  loadFenFromUrl: (fen: string) => boolean
  reading: Pick<Reading, 'readingCtx' | 'cancelReadingRequests' | 'endReading'>
}

/**
 * Follows the address, which may name another position or record while the screen is shown or kept
 * alive behind another one. An address that comes back unchanged leaves the same game on the board.
 */
export function useBoardAddress(options: BoardAddressOptions) {
  const { record, lastKept, loadFenFromUrl, reading } = options
  const { currentRecordId, readonlyRecord, isDirty, isRefused, recordLoading, recordLoadFailed } =
    record
  const auth = useAuthStore()
  const guard = useBoardGuardStore()
  const route = useRoute()
  const router = useRouter()
  let shownKey = ''
  let shownRoute: { path: string; target: BoardTarget } = { path: '/', target: { kind: 'nothing' } }
  /** The board has what this address names already. */
  let returningTo = ''

  watch(
    () => route.fullPath,
    (_path, before) => followRoute(before),
  )
  // The address names what the game began with, not what became of it.
  watch(
    () => lastKept.change.value !== 'same' || lastKept.hasNewFindings.value,
    (hasGoneOn) => {
      if (hasGoneOn) clearUrlFen()
    },
  )
  // The address may only name a place in a list, or a move. After a reload, its history entry tells which game it was.
  watch([isDirty, () => route.fullPath], () => {
    if (!isDirty.value || isOpening()) return
    history.replaceState({ ...history.state, qvoUnsaved: changesAt(route) }, '')
  })
  // Another account may be shown another game, or none.
  watch(
    () => auth.user?.id,
    () => {
      if (isOpening()) applyRouteChange()
    },
  )
  whenBackOnline(() => {
    if (recordLoadFailed.value) applyRouteChange()
  })

  const isOpening = () => recordLoading.value || recordLoadFailed.value

  function followRoute(before: string): void {
    if (route.fullPath === returningTo) {
      noteShown()
    } else if (!BOARD_ROUTE_NAMES.has(route.name)) {
      // Whoever comes back to the same address wants it opened after all.
      if (isOpening()) shownKey = ''
      stopOpening()
    } else if (routeKey(route) !== shownKey || isReopened(before)) {
      applyRouteChange()
    } else {
      // Another device may have gone on with the game that a list has just shown.
      void record.resume()
    }
  }

  /** The server refuses what the board holds of this record, and says to open it again. */
  function isReopened(before: string): boolean {
    return record.isRefused.value && isLibraryPath(before)
  }

  function applyRouteChange(): void {
    const target = boardTarget(route)
    noteShown()
    if (target.kind !== 'record') stopOpening()
    if (target.kind === 'shared') void record.loadSharedRecord(target.token)
    else if (target.kind === 'record') void openRecord(target.spec)
    else if (target.kind === 'nothing') void record.resume()
    else if (!loadFenFromUrl(target.fen)) clearUrlFen()
  }

  const changesAt = (to: RouteLocationNormalized) => `${currentRecordId.value} ${routeKey(to)}`

  /** The board's unsaved changes were made at this address, whatever that leads to by now. */
  function hasChangesOf(to: RouteLocationNormalized): boolean {
    return isDirty.value && !isRefused.value && history.state?.qvoUnsaved === changesAt(to)
  }

  async function openRecord(target: ReadingSpec): Promise<void> {
    if (!hasChangesOf(route)) return record.openRouteTarget(target)
    const spec = target.spec && { ...target.spec, exact: true as const }
    await record.openRouteTarget({ recordId: currentRecordId.value, path: '', spec })
    const list = reading.readingCtx.value
    if (isOpening() || !list || list.index === spec?.index) return
    // The next step would lead to the present address, and so nowhere.
    await returnTo(router.resolve(readingRoute(list, list.index)).fullPath)
  }

  function noteShown(): void {
    shownKey = routeKey(route)
    shownRoute = { path: route.fullPath, target: boardTarget(route) }
  }

  /** The answer leads back to the address, and to the place in a list, once the game itself is back. */
  function rememberAddress(): () => Promise<void> {
    const { path, target } = shownRoute
    const list = reading.readingCtx.value
    return async () => {
      await returnTo(target.kind === 'position' ? '/' : path)
      if (list?.source === 'local') reading.readingCtx.value = list
      // Without the way to a position: that would open the record anew.
      if (target.kind === 'record') void record.openRouteTarget({ ...target.spec, path: '' })
    }
  }

  async function returnTo(path: string): Promise<void> {
    returningTo = path
    await router.replace(path)
    await nextTick()
    returningTo = ''
  }

  /** The address goes back to what is on the board. */
  function cancelOpening(): void {
    stopOpening()
    reading.endReading()
  }

  function stopOpening(): void {
    reading.cancelReadingRequests()
    record.cancelRecordLoad()
  }

  /**
   * The visit began with the game of the last one, or with the position of the address. A game that
   * somebody would miss isn't given up without a question.
   */
  async function openFirstRoute(
    { isAtStake }: { isAtStake: boolean },
    opened: BoardTarget,
  ): Promise<void> {
    // The user may have gone elsewhere since the board was opened.
    if (!BOARD_ROUTE_NAMES.has(route.name)) return
    const hasToAsk = isAtStake && routeWillReplaceBoard(route)
    shownKey = routeKey(route)
    if (!hasToAsk) {
      if (namesPosition(opened) && JSON.stringify(opened) === shownKey) noteShown()
      else applyRouteChange()
      return
    }
    const isWanted = guard.wayTicket()
    const offerUndo = await guard.confirmReplacement('open', applyRouteChange)
    if (!isWanted()) return
    if (!offerUndo) {
      await router.replace('/')
      return
    }
    applyRouteChange()
    offerUndo()
  }

  function routeWillReplaceBoard(to: RouteLocationNormalized): boolean {
    if (!BOARD_ROUTE_NAMES.has(to.name) || to.fullPath === returningTo) return false
    const isSame = routeKey(to) === shownKey
    const isReopening = isReopened(router.currentRoute.value.path)
    const target = boardTarget(to)
    if (target.kind === 'nothing' || (isSame && !isReopening)) return false
    if (target.kind === 'position') return namesPosition(target)
    if (target.kind === 'record' && hasChangesOf(to)) return false
    const { recordId = null, path = '' } = target.kind === 'record' ? target.spec : {}
    const shownId = currentRecordId.value ?? readonlyRecord.value?.id ?? null
    const isShown = recordId !== null && recordId === shownId && !path
    return !isShown || isReopening
  }

  /** The board has left the position that the address names. */
  function clearUrlFen(): void {
    if (BOARD_ROUTE_NAMES.has(route.name) && fenOfRoute(route)) void router.replace('/')
  }

  return {
    rememberAddress,
    routeWillReplaceBoard,
    clearUrlFen,
    applyRouteChange,
    openFirstRoute,
    cancelOpening,
  }
}

/** False also for an address that nothing else knows. */
const namesPosition = (target: BoardTarget) => target.kind === 'position' && ValidateFen(target.fen)

/** Addresses that show the same have the same key. */
function routeKey(route: RouteLocationNormalized): string {
  return JSON.stringify(boardTarget(route))
}
