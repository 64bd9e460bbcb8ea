import { type Ref, watch } from 'vue'

const STEPS: Partial<Record<string, 1 | -1>> = {
  ArrowUp: -1,
  ArrowLeft: -1,
  ArrowDown: 1,
  ArrowRight: 1,
}

/** Has the arrow keys go from choice to choice of a list. Answers what lists those that can be taken. */
export function useArrowFocus(list: Readonly<Ref<HTMLElement | null>>): () => HTMLElement[] {
  watch(list, (element) => element?.addEventListener('keydown', moveFocus))

  function listChoices(): HTMLElement[] {
    return [...(list.value?.querySelectorAll<HTMLElement>('button:enabled, [role="option"]') ?? [])]
  }

  function moveFocus(event: KeyboardEvent): void {
    const step = STEPS[event.key]
    if (!step) return
    event.preventDefault()
    const choices = listChoices()
    const index = choices.findIndex((choice) => choice === document.activeElement)
    choices.at((index + step) % choices.length)?.focus()
  }

  return listChoices
}
