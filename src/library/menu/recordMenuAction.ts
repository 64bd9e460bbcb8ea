import type { Component } from 'vue'

export interface RecordMenuAction {
  name: string
  /** Tells the choices apart; the name does where it is missing. */
  value?: string
  /** A second line. */
  subname?: string
  disabled?: boolean
  /** Where any action has this, the menu marks those that are chosen. */
  selected?: boolean
  /** A line above it. */
  separator?: boolean
  color?: string
  icon?: Component
}
