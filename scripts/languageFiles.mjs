import { join } from 'node:path'
import { root } from './root.mjs'

/**
 * A page speaks one language, but every text stands beside its translations. This makes a file of each language, so
 * that a visitor waits for the own one only.
 * @returns {import('vite').Plugin}
 */
export function languageFiles() {
  /** @type {Awaited<ReturnType<typeof readCatalogue>>} */
  let catalogue
  return {
    name: 'language-files',
    apply: 'build',
    // Once the bundler is busy, a slow machine may not get to this within Vite's minute, and the build would fail.
    async buildStart() {
      catalogue = await readCatalogue()
    },
    transform: {
      filter: { id: /\/src\/locales\/languageFiles\.ts$/ },
      handler() {
        const addresses = Object.entries(catalogue).map(([language, texts]) => {
          const source = JSON.stringify(texts)
          const file = this.emitFile({ type: 'asset', name: `${language}.json`, source })
          return `'${language}': import.meta.ROLLUP_FILE_URL_${file}`
        })
        return `export const includedTexts = {}\nexport const languageFiles = { ${addresses.join()} }`
      },
    },
  }
}

/** @returns {Promise<typeof import('../src/locales/catalogue').catalogue>} */
async function readCatalogue() {
  const { runnerImport } = await import('vite')
  const { module } = await runnerImport(join(root, 'src/locales/catalogue.ts'), {
    root,
    configFile: false,
    resolve: { alias: { '@': join(root, 'src') } },
  })
  return module.catalogue
}
