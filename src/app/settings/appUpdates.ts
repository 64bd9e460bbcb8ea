/** What the settings ask of whoever installs new versions. */
export interface AppUpdates {
  autoDownloadSupported: boolean
  autoDownloadPref: 'wifi' | 'off'
  setAutoDownloadPref: (pref: 'wifi' | 'off') => void
  checkForUpdates: () => Promise<'latest' | 'available' | 'failed'>
}
