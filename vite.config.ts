import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

// Without these two headers no page gets shared memory, and the multi-threaded engines never start.
const isolation = {
  'Cross-Origin-Opener-Policy': 'same-origin',
  'Cross-Origin-Embedder-Policy': 'require-corp',
}

export default defineConfig({
  plugins: [vue()],
  resolve: { alias: { '@': at('./src') } },
  server: { headers: isolation },
  build: {
    outDir: 'dist/web',
    rolldownOptions: { input: { main: at('./index.html') } },
  },
  test: {
    include: ['src/**/*.test.ts', 'server/**/*.test.ts', 'wasm-engine/**/*.test.ts'],
  },
})
