import { defineStore } from 'pinia'
import { computed, ref, shallowReactive } from 'vue'
import {
  PROMPT_BADGE_KINDS,
  type PromptBadge,
  decideStartupPrompt,
  deferredPromptBadges,
} from './startupPrompts/decideStartupPrompt'

/** Shows the prompt; the prompt ends when the result settles. false: it didn't show after all. */
export type ShowPrompt = () => unknown

const PROMPT_COLLECT_MS = 2000

/**
 * Everything that greets the user when the application opens stands in this queue, so that at most
 * one dialog or hint comes up over the board.
 */
export const useStartupPromptsStore = defineStore('startupPrompts', () => {
  const offers = shallowReactive(new Map<string, ShowPrompt>())
  const deferred = ref<string[]>([])
  const collecting = ref(true)
  const active = ref<string | null>(null)
  const busy = computed(() => collecting.value || active.value !== null)
  const badges = computed(() => deferredPromptBadges([...offers.keys()], deferred.value))
  let hostReady = false
  let shown = false
  let started = false

  function start(): void {
    if (started) return
    started = true
    setTimeout(() => {
      collecting.value = false
      decide()
    }, PROMPT_COLLECT_MS)
  }

  function offer(id: string, show: ShowPrompt): void {
    if (!id || !show) return
    offers.set(id, show)
    decide()
  }

  function withdraw(id: string): void {
    if (id === active.value) return
    offers.delete(id)
    deferred.value = deferred.value.filter((other) => other !== id)
  }

  function setHostReady(ready: boolean): void {
    hostReady = ready
    if (ready) decide()
  }

  /** The user has opened what the badge stands for: none of its prompts needs to come up any more. */
  function clearBadge(kind: PromptBadge): void {
    for (const [id, badge] of PROMPT_BADGE_KINDS) {
      if (badge === kind) withdraw(id)
    }
  }

  function decide(): void {
    const decision = decideStartupPrompt({
      offered: [...offers.keys()],
      deferred: deferred.value,
      collecting: collecting.value,
      hostReady,
      active: active.value,
      shown,
    })
    deferred.value = [...deferred.value, ...decision.defer]
    const show = decision.show && offers.get(decision.show)
    if (decision.show && show) void run(decision.show, show)
  }

  async function run(id: string, show: ShowPrompt): Promise<void> {
    const shownBefore = shown
    active.value = id
    shown = true
    // The code that made this offer finishes its own work before the prompt begins.
    await Promise.resolve()
    try {
      if ((await show()) === false) shown = shownBefore
    } catch (error) {
      console.warn(`[startupPrompts] ${id} 显示失败`, error)
    }
    active.value = null
    offers.delete(id)
    decide()
  }

  return { collecting, active, busy, badges, start, offer, withdraw, setHostReady, clearBadge }
})
