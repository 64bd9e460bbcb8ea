/** The routes whose screen is the analysis board. */
export const BOARD_ROUTE_NAMES: ReadonlySet<unknown> = new Set([
  'main',
  'record',
  'collectionRead',
  'allRead',
  'uncatRead',
  'sharedGame',
])
