const SETTLE_MS = 1200

const TEXT_INPUT = [
  'textarea',
  // One by one, since older browsers take no list.
  `input${['button', 'checkbox', 'radio', 'range', 'submit', 'file'].map((type) => `:not([type="${type}"])`).join('')}`,
  '[contenteditable]:not([contenteditable="false"])',
].join(', ')

/**
 * Tells while somebody types, and a little longer: a keyboard on the screen makes the window small,
 * and it grows again only a moment after the last field.
 */
export function createInputFocusGuard(
  document: Document,
  onSettled: () => void,
  settleMs = SETTLE_MS,
) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const isTyping = () => isTextInput(document.activeElement)

  function onFocusIn({ target }: FocusEvent): void {
    if (isTextInput(target)) stopTimer()
  }

  function onFocusOut({ target, relatedTarget }: FocusEvent): void {
    if (!isTextInput(target) || isTextInput(relatedTarget)) return
    stopTimer()
    timer = setTimeout(() => {
      timer = undefined
      if (!isTyping()) onSettled()
    }, settleMs)
  }

  function stopTimer(): void {
    clearTimeout(timer)
    timer = undefined
  }

  document.addEventListener('focusin', onFocusIn, true)
  document.addEventListener('focusout', onFocusOut, true)

  return {
    suppressesSuggestion: () => timer !== undefined || isTyping(),
    dispose() {
      stopTimer()
      document.removeEventListener('focusin', onFocusIn, true)
      document.removeEventListener('focusout', onFocusOut, true)
    },
  }
}

function isTextInput(target: EventTarget | null): boolean {
  return target instanceof Element && target.matches(TEXT_INPUT)
}
