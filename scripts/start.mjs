import { runNode } from './run.mjs'

/** Installs and builds what is missing, then serves the application. */
await runNode(['scripts/build.mjs'])
process.env.NODE_ENV = 'production'
const { runServer } = await import(new URL('../dist/server/main.js', import.meta.url).href)
await runServer()
