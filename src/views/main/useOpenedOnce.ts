import { type Ref, ref, watch } from 'vue'

/** Whether something was ever open. What is loaded for it stays, so that it can close with its motion. */
export function useOpenedOnce(show: Readonly<Ref<boolean>>): Readonly<Ref<boolean>> {
  const wasOpen = ref(show.value)
  watch(show, (isOpen) => {
    wasOpen.value ||= isOpen
  })
  return wasOpen
}
