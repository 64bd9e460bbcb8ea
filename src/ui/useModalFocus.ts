import { nextTick, type Ref, watch } from 'vue'

const STEPS: Partial<Record<string, 1 | -1>> = {
  ArrowUp: -1,
  ArrowLeft: -1,
  ArrowDown: 1,
  ArrowRight: 1,
}

/**
 * Takes the keyboard's focus to the choices of a popup when it opens, and back when it closes. The
 * control kit leaves it on the page behind. In between, the arrow keys go from choice to choice.
 */
export function useModalFocus(
  isOpen: () => boolean,
  choices: Readonly<Ref<HTMLElement | null>>,
): void {
  let before: Element | null = null

  watch(choices, (element) => element?.addEventListener('keydown', moveFocus))
  watch(isOpen, async (open) => {
    if (!open) {
      takeBack()
      return
    }
    before = document.activeElement
    await nextTick()
    listChoices().at(0)?.focus({ preventScroll: true })
  })

  function listChoices(): HTMLElement[] {
    return [...(choices.value?.querySelectorAll<HTMLElement>('button:enabled') ?? [])]
  }

  function moveFocus(event: KeyboardEvent): void {
    const step = STEPS[event.key]
    if (!step) return
    event.preventDefault()
    const buttons = listChoices()
    const index = buttons.findIndex((button) => button === document.activeElement)
    buttons.at((index + step) % buttons.length)?.focus()
  }

  function takeBack(): void {
    const hasFocus = choices.value?.parentElement?.contains(document.activeElement)
    if (hasFocus && before instanceof HTMLElement) before.focus({ preventScroll: true })
    before = null
  }
}
