export type SegmentValue = number | string

export interface SegmentOption<Value extends SegmentValue = SegmentValue> {
  value: Value
  label: string
  /** Said after the label in smaller type. */
  sub?: string
  recommended?: boolean
}
