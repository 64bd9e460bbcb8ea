/** `done` comes with the release, when the place is to be kept. */
export interface DividerChange {
  value: number
  done: boolean
}
