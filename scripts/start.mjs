import { endWithNpm } from './endWithNpm.mjs'
import { runNode } from './run.mjs'

/** Installs and builds what is missing, then serves the application. */

endWithNpm()
// What went wrong stands on the terminal already.
await runNode(['scripts/build.mjs']).catch(() => process.exit(1))
process.env.NODE_ENV = 'production'
const { runServer } = await import(new URL('../dist/server/main.js', import.meta.url).href)
await runServer()
