import { createHash } from 'node:crypto'
import { readFileSync, readdirSync } from 'node:fs'
import { join, relative } from 'node:path'
import { root } from './root.mjs'

/**
 * What the offline worker fetches before anybody asks. Scripts and styles must stand here when their names stay the
 * same from release to release: the worker keeps the first version of any other for good.
 */
const LISTED = [
  /^(index|browser-help)\.html$/,
  /^(?!offline-bootstrap)[^/]+\.(js|css)$/,
  /^(favicon\.ico|robots\.txt|manifest\.webmanifest)$/,
  /^manifest\/icons\/.+\.png$/,
  /^legal\/.+\.(html|css)$/,
  /^engine\/[^/]+\/[^/]+\/pikafish\.js$/,
  /^assets\/.+\.(js|css|json|woff2)$/,
]

/** The build puts a mark of the content into these names. */
const HASHED = /^assets\//

/**
 * Adds the worker to the built pages, with the list of their files. Comes before these are packed: the packed forms
 * have no addresses of their own.
 * @param {string} folder
 */
export async function buildOfflineWorker(folder) {
  const { build } = await import('vite')
  await build({
    root,
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    resolve: { alias: { '@': join(root, 'src') } },
    define: { OFFLINE_FILES: JSON.stringify(listOfflineFiles(folder)) },
    build: {
      outDir: folder,
      emptyOutDir: false,
      target: 'es2020',
      rolldownOptions: {
        input: 'src/app/offlineWorker.ts',
        output: { format: 'iife', entryFileNames: 'sw.js' },
      },
    },
  })
}

/**
 * The entry page comes before all that it names: if a new release takes the place of this one while a browser goes
 * through the list, the files still to come are missing, and it starts again with the new list.
 * @param {string} folder
 */
function listOfflineFiles(folder) {
  const names = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)).replaceAll('\\', '/'))
  return LISTED.flatMap((pattern) => names.filter((name) => pattern.test(name)).toSorted()).map(
    (url) => ({ url, revision: HASHED.test(url) ? null : digest(join(folder, url)) }),
  )
}

/** @param {string} file */
function digest(file) {
  return createHash('sha256').update(readFileSync(file)).digest('hex').slice(0, 32)
}
