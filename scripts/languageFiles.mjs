import { join } from 'node:path'
import { root } from './root.mjs'

/**
 * A page speaks one language, but every text stands beside its translations. This makes a file of each language, so
 * that a visitor waits for the own one only.
 * @returns {import('vite').Plugin}
 */
export function languageFiles() {
  return {
    name: 'language-files',
    apply: 'build',
    transform: {
      filter: { id: /\/src\/locales\/languageFiles\.ts$/ },
      async handler() {
        const addresses = Object.entries(await readCatalogue()).map(([language, texts]) => {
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
