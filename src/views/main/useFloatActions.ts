/*
 * Turns a fixed list of actions into translated options for a sheet, and runs the callback of the
 * one that is picked. The type of the callbacks is derived from that list, so an action added
 * there has to be supplied by each caller. A selection closes the sheet before its callback runs.
 */
import { computed, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import type { SheetOption } from './sheetOption'

const ACTIONS = [
  { value: 'newGame', text: 'gui.displayMode.actionNewGame' },
  { value: 'flipBoard', text: 'gui.displayMode.actionFlipBoard' },
  { value: 'editBoard', text: 'gui.displayMode.actionEditBoard' },
  { value: 'exitFloat', text: 'gui.displayMode.actionExitFloat' },
] as const

type FloatAction = (typeof ACTIONS)[number]['value']

/** What the toolbar does elsewhere, behind the last button of the floating window. */
export function useFloatActions(run: Record<FloatAction, () => void>) {
  const { t } = useI18n()
  const showFloatActionSheet = ref(false)
  const floatActionOptions = computed(() =>
    ACTIONS.map(({ value, text }): SheetOption<FloatAction> => ({ value, text: t(text) })),
  )

  function onFloatActionSelect({ value }: SheetOption<FloatAction>): void {
    showFloatActionSheet.value = false
    run[value]()
  }

  return { showFloatActionSheet, floatActionOptions, onFloatActionSelect }
}
