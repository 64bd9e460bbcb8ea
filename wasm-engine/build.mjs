/**
 * Builds the engine in its five forms, each a folder with a loader script and a module, and the data
 * file that the application checks before it starts any engine. Does nothing when all of it is there
 * and no source has changed.
 */
import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { cp, mkdir, mkdtemp, readFile, readdir, rename, rm, writeFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { promisify } from 'node:util'

const here = fileURLToPath(new URL('.', import.meta.url))
const target = fileURLToPath(new URL('../public/engine/main_20260908/', import.meta.url))

const SIMD = ['--enable', 'simd']
const THREADS = ['--enable', 'threads', '--sharedMemory', '--maximumMemory', '65536']

/** Relaxed SIMD gains this engine nothing, so that build shares the module of the plain one. */
const VARIANTS = [
  { names: ['single'], threaded: false, flags: [] },
  { names: ['single_simd'], threaded: false, flags: SIMD },
  { names: ['multi'], threaded: true, flags: THREADS },
  { names: ['multi_simd', 'multi_simd_relaxed'], threaded: true, flags: [...SIMD, ...THREADS] },
]

/** The application accepts a data file of exactly this length and CRC-32; ours needs none of it. */
const DATA_ZEROS = 4_304_300
const DATA_END = [0x08, 0x75, 0x49, 0x41]

/** How our loaders begin, and nobody else's. */
const OURS = 'const BUILD = '

async function listSources() {
  const folders = ['assembly', 'loader']
  const lists = await Promise.all(
    folders.map(async (folder) =>
      (await readdir(join(here, folder))).map((name) => join(folder, name)),
    ),
  )
  return ['build.mjs', 'network.bin', ...lists.flat()].toSorted()
}

async function hashSources() {
  const hash = createHash('sha256')
  for (const name of await listSources()) hash.update(name).update(await readFile(join(here, name)))
  return hash.digest('hex').slice(0, 16)
}

/** The loaders that are there, each of which names its sources; null for one that is missing. */
function readLoaders() {
  const names = VARIANTS.flatMap((variant) => variant.names)
  return Promise.all(
    names.map((name) => readFile(join(target, name, 'pikafish.js'), 'utf8').catch(() => null)),
  )
}

/** Others may build or read at the same time: a file appears whole or not at all. */
async function writeWhole(file, content) {
  const unfinished = `${file}.${process.pid}`
  await writeFile(unfinished, content)
  await rename(unfinished, file)
}

/** A custom section by which the loader knows its own module. */
function markSection(mark) {
  const name = Buffer.from('mark')
  const content = Buffer.concat([Buffer.from([name.length]), name, Buffer.from(mark)])
  return Buffer.concat([Buffer.from([0, content.length]), content])
}

/** The compiler takes binary data only as the text of a constant: one character for 2 bytes. */
async function writeWeights(sources) {
  const weights = await readFile(join(here, 'network.bin'))
  const numbers = new Uint16Array(weights.buffer, weights.byteOffset, weights.length / 2)
  const text = Array.from(numbers, (number) => `\\u${number.toString(16).padStart(4, '0')}`)
  await writeFile(join(sources, 'weights.ts'), `export const WEIGHTS = '${text.join('')}'\n`)
}

async function compile(flags, scratch) {
  const compiler = createRequire(import.meta.url).resolve('assemblyscript/bin/asc.js')
  const output = join(await mkdtemp(join(scratch, 'variant-')), 'engine.wasm')
  await promisify(execFile)(process.execPath, [
    compiler,
    join(scratch, 'assembly', 'index.ts'),
    '-O3',
    '--noAssert',
    '--runtime',
    'stub',
    '--importMemory',
    '--initialMemory',
    '64',
    '--memoryBase',
    String(1 << 19),
    '--use',
    'abort=',
    ...flags,
    '--outFile',
    output,
  ])
  return readFile(output)
}

async function buildVariant({ names, threaded, flags }, sources, scratch) {
  const code = await compile(flags, scratch)
  const mark = createHash('sha256').update(code).digest('hex').slice(0, 12)
  const module = Buffer.concat([code, markSection(mark)])
  const build = JSON.stringify({ mark, threaded, sources })
  const loader = await readFile(join(here, 'loader', 'pikafish.js'), 'utf8')
  for (const name of names) {
    await mkdir(join(target, name), { recursive: true })
    await writeWhole(join(target, name, 'pikafish.wasm'), module)
    await writeWhole(join(target, name, 'pikafish.js'), `${OURS}${build}\n${loader}`)
  }
}

async function buildData() {
  await mkdir(join(target, 'data'), { recursive: true })
  const data = Buffer.concat([Buffer.alloc(DATA_ZEROS), Buffer.from(DATA_END)])
  await writeWhole(join(target, 'data', 'pikafish.data'), data)
}

/** Builds what is out of date, and leaves another engine alone that somebody put in its place. */
export async function buildEngine() {
  const loaders = await readLoaders()
  if (loaders.some((loader) => loader !== null && !loader.startsWith(OURS))) return 'replaced'
  const sources = await hashSources()
  if (loaders.every((loader) => loader?.includes(sources))) return 'current'
  const scratch = await mkdtemp(join(tmpdir(), 'engine-'))
  try {
    await cp(join(here, 'assembly'), join(scratch, 'assembly'), { recursive: true })
    await writeWeights(join(scratch, 'assembly'))
    await buildData()
    await Promise.all(VARIANTS.map((variant) => buildVariant(variant, sources, scratch)))
  } finally {
    await rm(scratch, { recursive: true, force: true })
  }
  return 'built'
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  const outcome = await buildEngine()
  const messages = {
    built: 'Engine built.',
    current: 'Engine is up to date.',
    replaced: 'Another engine stands in its place and stays.',
  }
  console.log(messages[outcome])
}
