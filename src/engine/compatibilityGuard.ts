import { type Ref, onScopeDispose, ref } from 'vue'

declare global {
  interface Window {
    /** Set up by the entry page before the application starts; absent where the page has none. */
    XiangqiCompatibility?: {
      /** Why the platform can't run the application; null while nothing speaks against it. */
      reason: string | null
      /** The explanation covers the page. */
      isOpen: boolean
      onToggle: ((isOpen: boolean) => void) | null
      /** Covers the page and explains the reason. */
      show(reason: string): void
      /** Lets the user close the explanation. */
      ready(): void
    }
  }
}

export function readCompatibilityIssue(): string | null {
  return window.XiangqiCompatibility?.reason ?? null
}

/** Whether the explanation covers the page. The screen that asks is the only one to be told. */
export function useCompatibilityExplanation(): Readonly<Ref<boolean>> {
  const guard = window.XiangqiCompatibility
  const isOpen = ref(guard?.isOpen ?? false)
  if (guard) {
    guard.onToggle = (isShown) => (isOpen.value = isShown)
    onScopeDispose(() => (guard.onToggle = null))
  }
  return isOpen
}

/** Answers whether there is a guard to explain it, which it does once: the user may have closed that already. */
export function showCompatibilityIssue(reason: string): boolean {
  const guard = window.XiangqiCompatibility
  if (guard?.reason === null) guard.show(reason)
  return guard !== undefined
}
