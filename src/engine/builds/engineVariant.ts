import { canNestWorkers, hasRelaxedSimd, hasSharedMemory, hasSimd } from './platformProbes'

/** The builds of the engine, the strongest first. Each is also the name of its folder. */
export const ENGINE_VARIANTS = [
  'multi_simd_relaxed',
  'multi_simd',
  'single_simd',
  'multi',
  'single',
] as const
export type EngineVariant = (typeof ENGINE_VARIANTS)[number]

const URL_OVERRIDE = 'wasmType'
const SESSION_OVERRIDE = 'engine_wasm_type_session_override'
const STORED_OVERRIDE = 'engine_wasm_type_override'

/** An older version lowered the engine's limits by it; nobody reads it any more. */
const RETIRED_KEY = 'engine_tier_downgrade_level'

try {
  localStorage.removeItem(RETIRED_KEY)
} catch {
  // Without storage there is nothing to clear away.
}

let resolution: Promise<EngineVariant> | null = null

/** The strongest build that this platform can run. Looked for once a page. */
export function getEngineVariant(): Promise<EngineVariant> {
  resolution ??= resolveEngineVariant().catch((error: unknown) => {
    resolution = null
    throw error
  })
  return resolution
}

/** Settles the build for as long as this tab lives. Answers null for a name that no build has. */
export function setSessionEngineVariant(name: string): EngineVariant | null {
  const variant = readVariant(() => name)
  if (!variant) return null
  try {
    sessionStorage.setItem(SESSION_OVERRIDE, variant)
  } catch {
    // Without storage the choice lives as long as the page.
  }
  resolution = Promise.resolve(variant)
  return variant
}

export function isMultiThreaded(variant: string): boolean {
  return variant.includes('multi')
}

/** The build that needs no threads and is like this one in all else. */
export function getSingleWasmType(variant: EngineVariant | null): EngineVariant {
  if (!variant) return 'single'
  if (!isMultiThreaded(variant)) return variant
  return variant.includes('simd') ? 'single_simd' : 'single'
}

async function resolveEngineVariant(): Promise<EngineVariant> {
  const forced = readOverride()
  if (forced) {
    console.warn(`Engine wasm variant forced to "${forced}" by override.`)
    return forced
  }
  const threads = await hasThreads()
  if (!hasSimd()) return threads ? 'multi' : 'single'
  if (!threads) return 'single_simd'
  return hasRelaxedSimd() ? 'multi_simd_relaxed' : 'multi_simd'
}

async function hasThreads(): Promise<boolean> {
  if (!hasSharedMemory()) return false
  if (await canNestWorkers()) return true
  console.warn('Nested Worker is unavailable here, forcing a single-threaded engine variant.')
  return false
}

function readOverride(): EngineVariant | null {
  return (
    readVariant(() => new URL(window.location.href).searchParams.get(URL_OVERRIDE)) ??
    readVariant(() => sessionStorage.getItem(SESSION_OVERRIDE)) ??
    readVariant(() => localStorage.getItem(STORED_OVERRIDE))
  )
}

function readVariant(read: () => string | null): EngineVariant | null {
  try {
    const name = read()?.trim()
    return ENGINE_VARIANTS.find((variant) => variant === name) ?? null
  } catch {
    return null
  }
}
