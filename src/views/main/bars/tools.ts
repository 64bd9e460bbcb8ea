import {
  PhArrowsClockwise,
  PhCloud,
  PhDownloadSimple,
  PhEraser,
  PhFilePlus,
  PhLightning,
  PhMagnifyingGlass,
  PhPencilSimple,
  PhShuffle,
} from '@phosphor-icons/vue'
import type { Component } from 'vue'
import type { HideableTool, ToolbarAction } from './boardTool'
import EngineSideIcon from './EngineSideIcon.vue'

interface ToolLook {
  /** Its text stands under this name among the messages of `gui.toolbar`. */
  text: string
  /** By which tours and hints find it. */
  tour?: string
  icon: Component
  /** Only while a position is set up, or never then; else always. */
  editing?: boolean
  hideAs?: HideableTool
  /** Stands a little apart from the tools before it. */
  startsGroup?: boolean
}

interface ActionTool extends ToolLook {
  kind: 'action'
  action: ToolbarAction
  /** The engine plays this side. */
  tone?: 'red' | 'black'
  /** Does nothing while the engine is off. */
  needsEngine?: boolean
}

interface MenuTool extends ToolLook {
  kind: 'menu'
  menu: 'flip' | 'share'
}

export type Tool = ActionTool | MenuTool

/** What stands beside the menu button, from left to right. */
export const TOOLS: readonly Tool[] = [
  { kind: 'action', action: 'newGame', text: 'newGame', tour: 'newGame', icon: PhFilePlus },
  { kind: 'action', action: 'clearBoard', text: 'clearBoard', icon: PhEraser, editing: true },
  {
    kind: 'action',
    action: 'play_red',
    text: 'playRed',
    tour: 'playRed',
    icon: EngineSideIcon,
    tone: 'red',
    editing: false,
    startsGroup: true,
  },
  {
    kind: 'action',
    action: 'play_black',
    text: 'playBlack',
    tour: 'playBlack',
    icon: EngineSideIcon,
    tone: 'black',
    editing: false,
  },
  {
    kind: 'action',
    action: 'analyze',
    text: 'analyze',
    tour: 'analyze',
    icon: PhMagnifyingGlass,
    editing: false,
  },
  {
    kind: 'action',
    action: 'goInstant',
    text: 'goInstant',
    tour: 'goInstant',
    icon: PhLightning,
    editing: false,
    needsEngine: true,
  },
  {
    kind: 'action',
    action: 'banMove',
    text: 'banMove',
    tour: 'banMove',
    icon: PhShuffle,
    editing: false,
    needsEngine: true,
    hideAs: 'banMove',
  },
  {
    kind: 'menu',
    menu: 'flip',
    text: 'flip',
    tour: 'flip',
    icon: PhArrowsClockwise,
    startsGroup: true,
  },
  {
    kind: 'action',
    action: 'import',
    text: 'import',
    tour: 'import',
    icon: PhDownloadSimple,
    editing: false,
    hideAs: 'import',
  },
  {
    kind: 'menu',
    menu: 'share',
    text: 'cloud',
    tour: 'cloud',
    icon: PhCloud,
    editing: false,
    hideAs: 'share',
  },
  {
    kind: 'action',
    action: 'editBoard',
    text: 'edit',
    tour: 'edit',
    icon: PhPencilSimple,
    hideAs: 'editBoard',
  },
]
