import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { isJsonObject } from '@/core/records/jsonValue'
import { installPlatform, isStandaloneDisplay } from '@/services/installPlatform'
import { readStoredJson, writeStoredJson } from '@/services/keyValueStorage'

/** The browser's offer to install the page. It can be taken up once. */
interface InstallOffer extends Event {
  prompt: () => Promise<unknown>
  readonly userChoice: Promise<{ outcome?: string } | undefined>
}

declare global {
  interface WindowEventMap {
    beforeinstallprompt: InstallOffer
  }
}

const HINT_KEY = 'qvo.installHint'
const MAX_HINTS = 5

/** How this page can become an application of its own, and how often that has been hinted at. */
export const usePwaInstallStore = defineStore('pwaInstall', () => {
  const installed = ref(isStandaloneDisplay())
  const keptOffer = shallowRef<InstallOffer | null>(null)
  const canPrompt = computed(() => keptOffer.value !== null)
  const platform = installPlatform()
  const offer = computed((): 'prompt' | 'guide' | '' => {
    if (installed.value || platform === 'inapp') return ''
    if (canPrompt.value) return 'prompt'
    return platform === 'ios' ? 'guide' : ''
  })
  let isHintShown = false

  window.addEventListener('beforeinstallprompt', (event) => {
    event.preventDefault()
    keptOffer.value = event
  })
  window.addEventListener('appinstalled', () => {
    keptOffer.value = null
    installed.value = true
  })

  watch(installed, (isInstalled) => isInstalled && keepStorage(), { immediate: true })

  function shouldSuggestInstall(): boolean {
    if (offer.value !== 'prompt' || isHintShown) return false
    const { count, lastShown } = readHintRecord()
    return count < MAX_HINTS && lastShown !== today()
  }

  function markHintShown(): void {
    isHintShown = true
    const { count, lastShown } = readHintRecord()
    if (lastShown !== today()) writeStoredJson(HINT_KEY, { lastShown: today(), count: count + 1 })
  }

  /** Answers what the user chose, in the browser's word; null when there was nothing to choose. */
  async function promptInstall(): Promise<string | null> {
    const kept = keptOffer.value
    if (!kept) return null
    keptOffer.value = null
    try {
      await kept.prompt()
      return (await kept.userChoice)?.outcome ?? null
    } catch (error) {
      console.warn('install prompt failed', error)
      return null
    }
  }

  return {
    installed,
    canPrompt,
    platform,
    offer,
    shouldSuggestInstall,
    markHintShown,
    promptInstall,
  }
})

/**
 * A device that runs out of room throws away first what wasn't opened for long, and with it games and skins that are
 * nowhere else. Browsers agree without a question where the application is installed.
 */
function keepStorage(): void {
  void navigator.storage?.persist?.().catch(() => {})
}

const today = () => new Date().toDateString()

function readHintRecord() {
  const stored = readStoredJson(HINT_KEY)
  const { count, lastShown } = isJsonObject(stored) ? stored : {}
  return { count: Number(count) || 0, lastShown }
}
