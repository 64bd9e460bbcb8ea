/** Fixed when the application is built: the build script sets the variable. */
export const BUILD_ID: string = import.meta.env.VITE_BUILD_ID

/** Number of this web bundle; grows with every release. */
export const BUNDLE_SEQ = 409
