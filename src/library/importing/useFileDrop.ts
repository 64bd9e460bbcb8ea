import { onActivated, onDeactivated, onScopeDispose, ref, watch } from 'vue'

/** What was dropped on the page. Folders can't be read from there. */
export interface FileDrop {
  files: File[]
  folders: number
}

/** Takes files that are dragged into the window while `isOpen` holds. Answers whether some are above it. */
export function useFileDrop(isOpen: () => boolean, onDrop: (drop: FileDrop) => void) {
  const isScreenShown = ref(true)
  /** Each element under the pointer enters and leaves on its own. */
  const entered = ref(0)
  const listeners = { dragenter, dragover, dragleave, drop }

  onActivated(() => (isScreenShown.value = true))
  onDeactivated(() => (isScreenShown.value = false))
  watch(() => isOpen() && isScreenShown.value, listen, { immediate: true })
  onScopeDispose(() => listen(false))

  function listen(isLive: boolean): void {
    entered.value = 0
    for (const [name, listener] of Object.entries(listeners)) {
      if (isLive) window.addEventListener(name, listener)
      else window.removeEventListener(name, listener)
    }
  }

  function dragenter(event: Event): void {
    if (takeFiles(event)) entered.value += 1
  }

  function dragover(event: Event): void {
    takeFiles(event)
  }

  function dragleave(event: Event): void {
    if (takeFiles(event)) entered.value = Math.max(0, entered.value - 1)
  }

  function drop(event: Event): void {
    const dropped = takeFiles(event)
    if (!dropped) return
    entered.value = 0
    onDrop(readDrop(dropped))
  }

  return { isOver: () => entered.value > 0 }
}

/** Without a handler the browser would open the file in place of the page. */
function takeFiles(event: Event): DataTransfer | null {
  const data = event instanceof DragEvent ? event.dataTransfer : null
  if (!data?.types.includes('Files')) return null
  event.preventDefault()
  return data
}

function readDrop({ items, files }: DataTransfer): FileDrop {
  const dropped = [...items].filter(({ kind }) => kind === 'file')
  if (dropped.length === 0) return { files: [...files], folders: 0 }
  const single = dropped.filter((item) => !item.webkitGetAsEntry()?.isDirectory)
  return {
    files: single.flatMap((item) => item.getAsFile() ?? []),
    folders: dropped.length - single.length,
  }
}
