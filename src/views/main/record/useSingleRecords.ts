/*
 * Gives the steps for opening a record outside any list: the id asked for is itself the target,
 * and steps that have nothing to do here stay empty.
 */
import { useRouter } from 'vue-router'
import { libraryRecordsApi } from '@/library/libraryRecordsApi'
import { BOARD_ROUTE_NAMES } from '@/services/boardRouteNames'
import type { ReadingSteps } from './useRecordLoading'

/** Opens records each by itself, without a list around them. */
export function useSingleRecords(): ReadingSteps & { leaveReadingForNewBoard: () => void } {
  const router = useRouter()
  return {
    resolveReadingTarget: async ({ recordId, spec }) => (spec ? null : recordId),
    isReadingTargetCurrent: () => true,
    readQueuedRecord: libraryRecordsApi.detail,
    readingLoaded() {},
    cancelReadingRequests() {},
    noteRecentView() {},
    leaveReadingForNewBoard() {
      const { name } = router.currentRoute.value
      // The main route stays as it is; elsewhere `replace` leaves no history entry to return to.
      if (BOARD_ROUTE_NAMES.has(name) && name !== 'main') void router.replace('/')
    },
  }
}
