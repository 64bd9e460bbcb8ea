export interface SheetOption<Value extends string = string> {
  value: Value
  text: string
  desc?: string
  tag?: string
  /** Looks unavailable; who picks it is told why. */
  disabled?: boolean
}
