/** Reloads past the offline copy of the application, which may be what is broken. */
export async function forceRefresh(): Promise<void> {
  const registrations = (await navigator.serviceWorker?.getRegistrations()) ?? []
  await Promise.allSettled(registrations.map((registration) => registration.unregister()))
  location.reload()
}
