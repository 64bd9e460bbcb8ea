/** Everything that greets the user when the application opens, the most urgent first. */
export const STARTUP_PROMPT_ORDER = [
  'engineSetup',
  'apkReady',
  'updateOptional',
  'changelog',
  'noticeDialog',
  'bundleReady',
  'firstRunGuide',
  'menuHint',
  'pwaInstall',
]

/** These don't wait for the collecting window, nor for being the first of the page. */
const IMMEDIATE_PROMPTS = new Set(['engineSetup'])

export type PromptBadge = 'update' | 'notice'

/** The mark in the menu behind which a deferred prompt can still be opened. */
export const PROMPT_BADGE_KINDS: ReadonlyMap<string, PromptBadge> = new Map([
  ['apkReady', 'update'],
  ['updateOptional', 'update'],
  ['noticeDialog', 'notice'],
])

export interface PromptSituation {
  offered: readonly string[]
  deferred: readonly string[]
  /** Offers are still being gathered. */
  collecting: boolean
  /** The analysis screen is in front and nothing covers it. */
  hostReady: boolean
  active: string | null
  /** A prompt has been shown since the page loaded. */
  shown: boolean
}

export interface PromptDecision {
  show: string | null
  defer: string[]
}

const WAIT: PromptDecision = { show: null, defer: [] }

export function decideStartupPrompt(situation: PromptSituation): PromptDecision {
  const { offered, deferred, collecting, hostReady, active, shown } = situation
  if (active) return WAIT
  const candidates = sortPromptsByPriority(offered.filter((id) => !deferred.includes(id)))
  const immediate = candidates.find((id) => IMMEDIATE_PROMPTS.has(id))
  if (immediate) return hostReady ? { show: immediate, defer: [] } : WAIT

  const [first, ...others] = candidates
  if (!first || collecting) return WAIT
  if (shown) return { show: null, defer: candidates }
  return hostReady ? { show: first, defer: others } : WAIT
}

export function sortPromptsByPriority(ids: readonly string[]): string[] {
  return ids.toSorted((a, b) => rank(a) - rank(b))
}

/** The badges of the prompts that were offered but had to stand back. */
export function deferredPromptBadges(
  offered: readonly string[],
  deferred: readonly string[],
): PromptBadge[] {
  const waiting = sortPromptsByPriority(deferred.filter((id) => offered.includes(id)))
  return [...new Set(waiting.flatMap((id) => PROMPT_BADGE_KINDS.get(id) ?? []))]
}

function rank(id: string): number {
  const index = STARTUP_PROMPT_ORDER.indexOf(id)
  return index === -1 ? STARTUP_PROMPT_ORDER.length : index
}
