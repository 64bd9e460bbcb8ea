import {
  PhCaretLineRight,
  PhCaretRight,
  PhList,
  PhListNumbers,
  PhSquaresFour,
} from '@phosphor-icons/vue'
import type { Component } from 'vue'
import { TOOLS } from '../bars/tools'

export interface TourItem {
  /** What it names carries this mark. */
  mark: string
  icon: Component
  tone?: 'red' | 'black'
}

/** All that the legend of the buttons can name, in its order. */
export const TOUR_ITEMS: readonly TourItem[] = [
  { mark: 'menu', icon: PhList },
  ...TOOLS.flatMap((tool) => {
    const { tour, icon } = tool
    const tone = tool.kind === 'action' ? tool.tone : undefined
    return tour ? [{ mark: tour, icon, tone }] : []
  }),
  { mark: 'navStep', icon: PhCaretRight },
  { mark: 'navJump', icon: PhCaretLineRight },
  { mark: 'panels', icon: PhSquaresFour },
  { mark: 'moveList', icon: PhListNumbers },
]

export interface ScreenForm {
  /** The panels stand in columns beside the board. */
  desktop: boolean
  /** They stand under it. */
  vertical: boolean
}

/** Under which name the messages speak of it: panels are elsewhere in each form of the screen. */
export function tourTextName(mark: string, { desktop, vertical }: ScreenForm): string {
  if (desktop && (mark === 'panels' || mark === 'moveList')) return `${mark}Desktop`
  return mark === 'panels' && !vertical ? 'panelsSideCompact' : mark
}
