import { build } from 'vite'

/**
 * The development server hands out modules one by one, but a classic worker can't import any. This
 * gives it its script in one piece, as a release does.
 * @returns {import('vite').Plugin}
 */
export function classicWorkers() {
  /** @type {import('vite').ResolvedConfig} */
  let config
  return {
    name: 'classic-workers',
    apply: 'serve',
    configResolved: (resolved) => {
      config = resolved
    },
    load: {
      filter: { id: /\.worker\.ts\?worker_file&type=classic/ },
      async handler(id) {
        const result = await build({
          configFile: false,
          logLevel: 'warn',
          resolve: { alias: config.resolve.alias },
          build: {
            write: false,
            minify: false,
            rolldownOptions: { input: id.split('?', 1), output: { format: 'iife' } },
          },
        })
        const [chunk] = 'output' in result ? result.output : []
        if (chunk?.type !== 'chunk') throw new Error(`No script came of ${id}`)
        // The bundler's own modules are no files.
        const files = chunk.moduleIds.filter((module) => !module.startsWith('\0'))
        for (const file of files) this.addWatchFile(file)
        return chunk.code
      },
    },
  }
}
