/** Buttons of the toolbar, by what they do. */
export type ToolbarAction =
  | 'menu'
  | 'newGame'
  | 'clearBoard'
  | 'play_red'
  | 'play_black'
  | 'analyze'
  | 'goInstant'
  | 'banMove'
  | 'import'
  | 'editBoard'

/** Buttons that a screen can leave out. */
export type HideableTool = 'banMove' | 'import' | 'share' | 'editBoard'

/** What became of the last changes; "none" without a record to keep them in. */
export type CloudState = 'none' | 'dirty' | 'saving' | 'saved' | 'error'

export interface ToolOption {
  value: string
  text: string
}
