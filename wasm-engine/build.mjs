/**
 * Builds the engine in its five forms, each a folder with a loader script and a module, and the data
 * file that the application checks before it starts any engine. Does nothing when all of it is there
 * and no source has changed.
 */
import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { mkdir, mkdtemp, readFile, readdir, rm, writeFile } from 'node:fs/promises'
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

async function listSources() {
  const folders = ['assembly', 'loader']
  const lists = await Promise.all(
    folders.map(async (folder) =>
      (await readdir(join(here, folder))).map((name) => join(folder, name)),
    ),
  )
  return ['build.mjs', ...lists.flat()].toSorted()
}

async function hashSources() {
  const hash = createHash('sha256')
  for (const name of await listSources()) hash.update(name).update(await readFile(join(here, name)))
  return hash.digest('hex').slice(0, 16)
}

async function isBuilt(sources) {
  const loaders = VARIANTS.flatMap(({ names }) => names).map((name) =>
    join(target, name, 'pikafish.js'),
  )
  const files = [join(target, 'data', 'pikafish.data'), ...loaders]
  const texts = await Promise.all(files.map((file) => readFile(file, 'latin1').catch(() => null)))
  return texts[0] !== null && texts.slice(1).every((text) => text?.includes(sources))
}

/** A custom section by which the loader knows its own module. */
function markSection(mark) {
  const name = Buffer.from('mark')
  const content = Buffer.concat([Buffer.from([name.length]), name, Buffer.from(mark)])
  return Buffer.concat([Buffer.from([0, content.length]), content])
}

async function compile(flags, scratch) {
  const compiler = createRequire(import.meta.url).resolve('assemblyscript/bin/asc.js')
  const output = join(await mkdtemp(join(scratch, 'variant-')), 'engine.wasm')
  await promisify(execFile)(process.execPath, [
    compiler,
    join(here, 'assembly', 'index.ts'),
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
    await writeFile(join(target, name, 'pikafish.wasm'), module)
    await writeFile(join(target, name, 'pikafish.js'), `const BUILD = ${build}\n${loader}`)
  }
}

async function buildData() {
  await mkdir(join(target, 'data'), { recursive: true })
  const data = Buffer.concat([Buffer.alloc(DATA_ZEROS), Buffer.from(DATA_END)])
  await writeFile(join(target, 'data', 'pikafish.data'), data)
}

export async function buildEngine() {
  const sources = await hashSources()
  if (await isBuilt(sources)) return false
  const scratch = await mkdtemp(join(tmpdir(), 'engine-'))
  try {
    await Promise.all([
      buildData(),
      ...VARIANTS.map((variant) => buildVariant(variant, sources, scratch)),
    ])
  } finally {
    await rm(scratch, { recursive: true, force: true })
  }
  return true
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  const built = await buildEngine()
  console.log(built ? 'Engine built.' : 'Engine is up to date.')
}
