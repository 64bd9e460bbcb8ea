/**
 * Merges the lifecycle events of document and window into calls of one listener. A
 * visibilitychange is passed on under the new state's name, the others under their own.
 */
const DOCUMENT_EVENTS = ['visibilitychange', 'freeze', 'resume']
const WINDOW_EVENTS = ['pagehide', 'pageshow']

export type LifecycleListener = (
  event: string,
  persisted: boolean,
  visibilityState: DocumentVisibilityState,
) => void

/** Tells when the page is hidden, stopped, shown or left, and first how it stands now. */
export function watchPageLifecycle(listener: LifecycleListener): () => void {
  const handle = (event: Event) => {
    const { visibilityState } = document
    const name = event.type === 'visibilitychange' ? visibilityState : event.type
    listener(name, event instanceof PageTransitionEvent && event.persisted, visibilityState)
  }
  for (const name of DOCUMENT_EVENTS) document.addEventListener(name, handle)
  for (const name of WINDOW_EVENTS) window.addEventListener(name, handle)
  // Runs before the caller holds the function that stops the watch, so the listener can't use it
  // in this first call.
  listener(document.visibilityState, false, document.visibilityState)

  return () => {
    for (const name of DOCUMENT_EVENTS) document.removeEventListener(name, handle)
    for (const name of WINDOW_EVENTS) window.removeEventListener(name, handle)
  }
}
