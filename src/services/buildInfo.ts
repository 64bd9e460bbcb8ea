/** Fixed when the application is built: the build script sets the variable. */
export const BUILD_ID: string = import.meta.env.VITE_BUILD_ID

/** Number of this web bundle; grows with every release. */
export const BUNDLE_SEQ = 409

/** Whether this build tells of new versions and notices by itself. */
export const UPDATE_UI_ENABLED: boolean = import.meta.env.VITE_UPDATE_UI !== 'false'
