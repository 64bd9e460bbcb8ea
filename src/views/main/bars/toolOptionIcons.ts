import {
  PhArrowClockwise,
  PhArrowsDownUp,
  PhCopy,
  PhFile,
  PhFlipHorizontal,
  PhFloppyDisk,
  PhNotePencil,
  PhShareNetwork,
} from '@phosphor-icons/vue'
import type { Component } from 'vue'

/** Icons of the toolbar's menus by the value of the option; others have none. */
export const TOOL_OPTION_ICONS: ReadonlyMap<string, Component> = new Map<string, Component>([
  ['flipBoard', PhArrowClockwise],
  ['flipHorizontal', PhFlipHorizontal],
  ['swapSides', PhArrowsDownUp],
  ['writeBack', PhFloppyDisk],
  ['saveRecord', PhFloppyDisk],
  ['forkRecord', PhFloppyDisk],
  ['saveNow', PhFloppyDisk],
  ['retrySave', PhArrowClockwise],
  ['reopen', PhArrowClockwise],
  ['editRecordInfo', PhNotePencil],
  ['saveAsNew', PhCopy],
  ['saveAsFile', PhFile],
  ['openShareSheet', PhShareNetwork],
])
