/** The title above a move list: which game it is and what is known about it. */
export interface RecordHeaderData {
  title: string
  reading?: { label: string; pos: string; isLocal: boolean } | null
  source?: 'local' | 'cloud' | 'external'
  info?: {
    title: string
    red: string
    black: string
    result: string
    event: string
    date: string
    place: string
    location: string
  } | null
  canRename?: boolean
  onRename?: () => void
}
