import type { ThoroughPanelRow } from '../thorough/thoroughPanelRows'

/** What the thorough analysis of the position has to say. */
export interface ThoroughState {
  barVisible: boolean
  loading: boolean
  chipText: string
  rowsVisible: boolean
  rows: readonly ThoroughPanelRow[]
}
