import {
  accessSync,
  constants,
  copyFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { alone } from './alone.mjs'
import { fingerprint } from './fingerprint.mjs'
import { ensureInstalled } from './install.mjs'
import { buildOfflineWorker } from './offlineWorker.mjs'
import { packFiles } from './pack.mjs'
import { root } from './root.mjs'
import { runNode } from './run.mjs'

/**
 * Builds the engine into public/, and the pages and the server into dist/. Skips every part whose
 * sources are those of its last build.
 */

// A test run sets another value, under which the framework's slow development build would go in.
process.env.NODE_ENV = 'production'

const dist = join(root, 'dist')
const stampFile = join(dist, 'built.json')

/** What each part is made of. */
const SOURCES = {
  web: [
    'src',
    'public',
    'index.html',
    'assistant-engine.html',
    'auth',
    'guide',
    'legal',
    'vite.config.ts',
    '.env',
    // Browsers keep pages with the headers that came with them, and ask again only for a new build.
    'server/headers.ts',
  ],
  server: ['server', 'src/core'],
}

/** They run beside the server's own thread. */
const SERVER_THREADS = [
  'server/records/readingWorker.ts',
  'server/recognition/recognitionWorker.ts',
]

/** @typedef {keyof typeof SOURCES} Part */

ensureInstalled()
const target = existsSync(dist) ? dist : root
if (isWritable(target)) await alone(join(dist, 'building'), buildAll)
else keepEarlierBuild()

async function buildAll() {
  await runNode(['wasm-engine/build.mjs'])
  await part('web', buildWeb)
  await part('server', buildServer)
}

/** @param {string} folder */
function isWritable(folder) {
  try {
    accessSync(folder, constants.W_OK)
    return true
  } catch {
    return false
  }
}

/** Who runs a server often may not write where it was built. */
function keepEarlierBuild() {
  /** @type {Part[]} */
  const parts = ['web', 'server']
  if (!parts.every((name) => existsSync(join(dist, name)))) {
    console.error(`Qivora isn't built yet, and ${target} can't be written.`)
    process.exit(1)
  }
  if (parts.some((name) => readStamps()[name] !== stampOf(name))) {
    console.log(`The earlier build stays in use, since ${target} can't be written.`)
  }
}

/** @param {Part} name */
function stampOf(name) {
  const stamp = fingerprint(['package-lock.json', 'scripts', ...SOURCES[name]])
  const { VITE_SITE_URL } = process.env
  return name === 'web' && VITE_SITE_URL ? `${stamp} ${VITE_SITE_URL}` : stamp
}

/**
 * @param {Part} name
 * @param {(stamp: string) => Promise<void>} build
 */
async function part(name, build) {
  const stamp = stampOf(name)
  if (readStamps()[name] === stamp && existsSync(join(dist, name))) return
  console.log(`Building ${name} …`)
  await build(stamp)
  writeFileSync(stampFile, JSON.stringify({ ...readStamps(), [name]: stamp }, null, 2))
}

/** @param {string} stamp */
async function buildWeb(stamp) {
  // The application tells the server, and whoever reads a report, which build it is.
  process.env.VITE_BUILD_ID = stamp.slice(0, 8)
  const { build } = await import('vite')
  await replaceFolder('web', async (outDir) => {
    await build({ root, logLevel: 'warn', build: { outDir } })
    await buildOfflineWorker(outDir)
    await packFiles(outDir)
  })
}

async function buildServer() {
  const { build } = await import('vite')
  await replaceFolder('server', async (outDir) => {
    await build({
      root,
      configFile: false,
      publicDir: false,
      logLevel: 'warn',
      resolve: { alias: { '@': join(root, 'src') } },
      build: {
        outDir,
        ssr: true,
        rolldownOptions: { input: ['server/main.ts', ...SERVER_THREADS] },
        target: 'node20',
        sourcemap: true,
      },
    })
    for (const name of ['network.bin', 'convolve.wasm']) {
      copyFileSync(join(root, 'server/recognition', name), join(outDir, name))
    }
  })
}

/**
 * A running server goes on serving the old files until the new ones are whole.
 * @param {string} name
 * @param {(folder: string) => Promise<unknown>} fill
 */
async function replaceFolder(name, fill) {
  const next = join(dist, `${name}.next`)
  rmSync(next, { recursive: true, force: true })
  mkdirSync(next, { recursive: true })
  await fill(next)
  rmSync(join(dist, name), { recursive: true, force: true })
  renameSync(next, join(dist, name))
}

/** @returns {Record<string, string>} */
function readStamps() {
  try {
    return JSON.parse(readFileSync(stampFile, 'utf8'))
  } catch {
    return {}
  }
}
