/*
 * Builds one module with the application's own resolve, worker and target settings, and runs it in
 * a page without a server for it. buildModule keeps the output in memory, keyed by URL path, and
 * openModule answers the page's requests from that map.
 */
import type { JSHandle, Page } from 'playwright-core'
import { build } from 'vite'
import { securityHeaders } from '../../server/headers'
import config from '../../vite.config'

const FOLDER = '/built-module/'

type BuiltFiles = Map<string, string | Uint8Array>

/** Builds a module of the application, and the workers that it starts, as a release does. */
export async function buildModule(file: string): Promise<BuiltFiles> {
  // With write off, nothing lands on disk. The base puts the module's own links to workers under
  // FOLDER, where the route catches them.
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    base: FOLDER,
    resolve: config.resolve,
    worker: config.worker,
    build: {
      write: false,
      target: config.build?.target,
      rolldownOptions: {
        input: file,
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: 'module.js' },
      },
    },
  })
  const files = 'output' in result ? result.output : []
  return new Map(
    files.map((built) => [
      FOLDER + built.fileName,
      built.type === 'chunk' ? built.code : built.source,
    ]),
  )
}

export async function openModule<Module>(page: Page, files: BuiltFiles): Promise<JSHandle<Module>> {
  // Must be in place before the import below, whose request it answers. Paths that the build
  // didn't produce get a 404.
  await page.route(`**${FOLDER}**`, (route) => {
    const file = files.get(new URL(route.request().url()).pathname)
    if (file === undefined) return route.fulfill({ status: 404 })
    const headers = { ...securityHeaders, 'Content-Type': 'text/javascript' }
    return route.fulfill({ body: Buffer.from(file), headers })
  })
  // As a text, since the test runner rewrites imports.
  return page.evaluateHandle(`import('${FOLDER}module.js')`)
}
