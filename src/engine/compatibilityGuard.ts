declare global {
  interface Window {
    /** Set up by the entry page before the application starts; absent where the page has none. */
    XiangqiCompatibility?: {
      /** Why the platform can't run the application; null while nothing speaks against it. */
      reason: string | null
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

/** Answers whether there is a guard to explain it, which it does once: the user may have closed that already. */
export function showCompatibilityIssue(reason: string): boolean {
  const guard = window.XiangqiCompatibility
  if (guard?.reason === null) guard.show(reason)
  return guard !== undefined
}
