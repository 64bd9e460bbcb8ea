/*
 * Checks which page's script each module is put into, on a small made-up module graph in place of
 * a real build. Each group that `joinScripts` returns is asked for a name in turn, and the first
 * one given counts.
 */
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { joinScripts } from './joinScripts.mjs'
import { root } from './root.mjs'

const ICONS = '@phosphor-icons/vue/dist'

/** What each module imports. Login and board share `texts` and the icon of a closing button. */
const MODULES: Record<string, string[]> = {
  'login.ts': ['form.ts', 'texts.ts'],
  'form.ts': [`${ICONS}/index.mjs`],
  'board.ts': ['drawing.ts', 'texts.ts', `${ICONS}/index.mjs`],
  [`${ICONS}/index.mjs`]: [`${ICONS}/PhX.vue.mjs`, `${ICONS}/PhPlus.vue.mjs`],
}
const CODE: Record<string, string> = {
  'form.ts': 'import { PhX } from "@phosphor-icons/vue"',
  'board.ts': 'import { PhPlus, PhX as Close } from "@phosphor-icons/vue"',
}

it('gives each module of the last page to the first page that needs it', () => {
  // `root` ends with a separator, so cutting off its length gives back the very name that serves
  // as a key above.
  const inRoot = (name: string) => join(root, name)
  const context = {
    getModuleInfo: (id: string) => {
      const name = id.slice(root.length)
      return { importedIds: MODULES[name]?.map(inRoot) ?? [], code: CODE[name] ?? '' }
    },
  }
  const groups = joinScripts({ login: ['login.ts'], board: ['board.ts'] })
  const fileOf = (name: string) =>
    groups.map((group) => group.name(inRoot(name), context)).find(Boolean)

  expect(fileOf('texts.ts')).toBe('login')
  expect(fileOf(`${ICONS}/PhX.vue.mjs`)).toBe('login')
  // `form.ts` takes only `PhX`, so this icon waits for the board, although the index that both
  // pages reach imports the two.
  expect(fileOf(`${ICONS}/PhPlus.vue.mjs`)).toBe('board')
  expect(fileOf('drawing.ts')).toBe('board')
  // The bundler knows best where to leave the rest.
  expect(fileOf('form.ts')).toBeUndefined()
  expect(fileOf('board.ts')).toBeUndefined()
})
