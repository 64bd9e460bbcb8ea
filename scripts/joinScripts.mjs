import { join } from 'node:path'
import { root } from './root.mjs'

/** Packages that hand out hundreds of modules. */
const PACKAGE_INDEX = /(?:vant\/es|@phosphor-icons\/vue\/dist)\/index\.mjs$/
const PACKAGE_IMPORTS = /\bimport\s*\{([^}]*)\}\s*from\s*["'](?:vant|@phosphor-icons\/vue)["']/g

/** @typedef {{ getModuleInfo(id: string): { importedIds: string[], code: string | null } | null }} ModuleGraph */

/**
 * Left alone, the bundler makes a file of every few modules that the same screens share, and the first
 * screen fetches dozens of them. This joins all that the last page of the list needs, each module in
 * the file of the first page that needs it as well. So no page fetches what only later ones use, and
 * no two files need each other.
 * @param {Record<string, string[]>} pages the modules with which each begins; since they run as soon
 * as they are loaded, they stay files of their own
 */
export function joinScripts(pages) {
  /** @type {Map<string, string> | undefined} */
  let owners
  return Object.keys(pages).map((page) => ({
    debugName: page,
    /**
     * @param {string} module
     * @param {ModuleGraph} context
     */
    name(module, context) {
      owners ??= findOwners(pages, (id) => importsOf(id, context))
      return owners.get(module) === page ? page : null
    },
  }))
}

/**
 * @param {Record<string, string[]>} pages
 * @param {(module: string) => string[]} imports
 */
function findOwners(pages, imports) {
  /** @type {Map<string, string>} */
  const owners = new Map()
  for (const [page, starts] of Object.entries(pages).toReversed()) {
    const isLastPage = owners.size === 0
    const needed = new Set(starts.map((start) => join(root, start)))
    for (const module of needed) for (const imported of imports(module)) needed.add(imported)
    for (const module of [...needed].slice(starts.length)) {
      if (isLastPage || owners.has(module)) owners.set(module, page)
    }
  }
  return owners
}

/**
 * Of a package's index, only the parts count that the module names.
 * @param {string} module
 * @param {ModuleGraph} context
 */
function importsOf(module, context) {
  // The context answers only when it is asked itself.
  const find = (/** @type {string} */ id) => context.getModuleInfo(id)
  const { importedIds = [], code } = find(module) ?? {}
  const names = [...(code ?? '').matchAll(PACKAGE_IMPORTS)].flatMap(([, list = '']) =>
    list.toLowerCase().split(/\W+/),
  )
  const isNamed = (/** @type {string} */ part) => names.some((name) => name.endsWith(nameOf(part)))
  return [...importedIds].flatMap((id) =>
    PACKAGE_INDEX.test(id) ? (find(id)?.importedIds ?? []).filter(isNamed) : id,
  )
}

/**
 * "actionsheet" for action-sheet/index.mjs, "phx" for PhX.vue.mjs.
 * @param {string} part
 */
function nameOf(part) {
  const [, name = part] = /([\w-]+)(?:\/index|\.vue)\.mjs$/.exec(part) ?? []
  return name.replaceAll('-', '').toLowerCase()
}
