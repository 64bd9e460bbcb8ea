import { computed, ref } from 'vue'

/** Who has the engine to itself. A later claim wins: whoever uses the engine looks who owns it. */
export function useEngineOwner() {
  const owner = ref<string | null>(null)
  const busy = computed(() => owner.value !== null)

  function claim(id: string): void {
    if (owner.value !== null && owner.value !== id) {
      console.warn(`[engine] "${id}" takes the engine from "${owner.value}"`)
    }
    owner.value = id
  }

  function release(id: string): void {
    if (owner.value === id) owner.value = null
  }

  return { owner, busy, claim, release }
}
