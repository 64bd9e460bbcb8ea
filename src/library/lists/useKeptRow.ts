import { nextTick, type Ref, watch } from 'vue'
import { painted } from '@/ui/painted'

/** When the row that has the focus leaves a list, the one in its place takes it. */
export function useKeptRow(
  list: Readonly<Ref<HTMLElement | null>>,
  items: () => readonly unknown[],
): void {
  /** The one that had the focus last. */
  let left: Element | undefined
  const rows = () => [...(list.value?.children ?? [])]
  const rowOf = (element: unknown) =>
    rows().find((row) => element instanceof Node && row.contains(element))
  const noteRow = ({ target }: FocusEvent) => (left = rowOf(target))
  watch(
    list,
    (element, _, onCleanup) => {
      element?.addEventListener('focusout', noteRow)
      onCleanup(() => element?.removeEventListener('focusout', noteRow))
    },
    { immediate: true },
  )

  watch(items, async () => {
    const { activeElement } = document
    // The dialog in which the row was given up may not have given the focus back yet.
    const isAway = activeElement === document.body || activeElement?.closest('[aria-modal]')
    const row = isAway ? left : rowOf(activeElement)
    // One that went earlier has no place that another could take.
    if (!row?.isConnected) return
    const place = rows().indexOf(row)
    await nextTick()
    if (isAway) await painted()
    if (row.isConnected || !isFocusLost()) return
    const next = list.value?.children[place] ?? list.value?.lastElementChild
    next?.querySelector('button')?.focus({ preventScroll: true })
  })
}

function isFocusLost(): boolean {
  const { activeElement, body } = document
  return activeElement === body || Boolean(activeElement?.closest('[inert]'))
}
