/*
 * Describes one choice of a picker, with optional description and icon.
 */
import type { Component } from 'vue'

export interface PickerOption<Value extends string | number = string | number> {
  value: Value
  label: string
  desc?: string
  icon?: Component
}
