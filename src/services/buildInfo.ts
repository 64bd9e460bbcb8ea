/**
 * Stands in the page. In the scripts it would give all of them new names with every release, and
 * browsers would fetch them all again.
 */
export const BUILD_ID = globalThis.document?.documentElement.dataset.build ?? '0000000'

/** Number of this web bundle; grows with every release. */
export const BUNDLE_SEQ = 409

/** What a browser knows of the application that it runs. */
export const WEB_APP_INFO = {
  platform: 'web',
  version: BUILD_ID,
  build: 0,
  channel: 'web',
  contract: 0,
  installer: null,
  os: '',
  model: '',
}

/** Whether this build tells of new versions and notices by itself. */
export const UPDATE_UI_ENABLED: boolean = import.meta.env.VITE_UPDATE_UI !== 'false'
