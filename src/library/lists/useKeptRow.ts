import { nextTick, type Ref, watch } from 'vue'

/** When the row that has the focus leaves a list, the one in its place takes it. */
export function useKeptRow(
  list: Readonly<Ref<HTMLElement | null>>,
  items: () => readonly unknown[],
): void {
  watch(items, async () => {
    const place = [...(list.value?.children ?? [])].findIndex((row) =>
      row.contains(document.activeElement),
    )
    if (place < 0) return
    await nextTick()
    if (document.activeElement !== document.body) return
    const row = list.value?.children[place] ?? list.value?.lastElementChild
    row?.querySelector('button')?.focus({ preventScroll: true })
  })
}
