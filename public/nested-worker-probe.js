// Tells the page whether a worker may start workers. A file of the site, as the engine's threads are:
// a content security policy treats both alike.
;(function () {
  'use strict'

  /** The inner worker must not start one of its own, and so on without end. */
  function isInner() {
    try {
      return new URL(self.location.href).searchParams.get('nested') === '1'
    } catch {
      return false
    }
  }

  function canStartWorker() {
    try {
      new Worker(self.location.pathname + '?nested=1').terminate()
      return true
    } catch {
      return false
    }
  }

  if (isInner()) return
  const answer = canStartWorker()
  try {
    self.postMessage(answer)
  } catch {
    // The page is gone.
  }
})()
