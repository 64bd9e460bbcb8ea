import { ENGINE_BASE_PATH } from '@/core/engineFolder'
import { platform } from '@/services/platform'
import type { EngineVariant } from '../builds/engineVariant'
import { type EngineData, type StatusListener, engineDataUrl, loadNnue } from './engineData'

/** The status while the engine starts, after its data is there. */
export const RUNNING_STATUS = 'Running...'

export interface EngineAssets {
  /** The weights, for the caller to give away. */
  nnue: EngineData
  wasmModule: WebAssembly.Module | null
  glueUrl: string
  variantBase: string
  /** Milliseconds until all was there. */
  nnueMs: number
  /** null when the page can't tell. */
  nnueFromCache: boolean | null
}

/** Kept because a single-threaded engine starts anew at every stop. */
const compiledModules = new Map<string, Promise<WebAssembly.Module>>()

/** Gathers what a worker needs to start a build of the engine. */
export async function loadEngineAssets(
  variant: EngineVariant,
  onStatus: StatusListener,
  { wantsCompiledModule = true } = {},
): Promise<EngineAssets> {
  const startedAt = performance.now()
  const variantBase = `${window.location.origin}${ENGINE_BASE_PATH}/${variant}/`
  const [nnue, wasmModule] = await Promise.all([
    loadNnue(onStatus),
    wantsCompiledModule ? compileModule(variant, variantBase) : null,
  ])
  return {
    nnue: nnue.slice(),
    wasmModule,
    glueUrl: `${variantBase}pikafish.js`,
    variantBase,
    nnueMs: Math.round(performance.now() - startedAt),
    nnueFromCache: platform.wasServedFromCache(engineDataUrl()),
  }
}

/** null when it fails: the loader script then fetches the module itself. */
async function compileModule(
  variant: EngineVariant,
  variantBase: string,
): Promise<WebAssembly.Module | null> {
  const url = `${variantBase}pikafish.wasm`
  const module = compiledModules.get(url) ?? fetchModule(url)
  compiledModules.set(url, module)
  try {
    return await module
  } catch (error) {
    compiledModules.delete(url)
    console.warn(
      `Pre-compiling ${variant}/pikafish.wasm failed, the glue will fetch it instead.`,
      error,
    )
    return null
  }
}

async function fetchModule(url: string): Promise<WebAssembly.Module> {
  const reply = await fetch(url, { credentials: 'same-origin' })
  if (!reply.ok) throw new Error(`HTTP ${reply.status}`)
  return WebAssembly.compile(await reply.arrayBuffer())
}
