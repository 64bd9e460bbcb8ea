import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { classicWorkers } from './scripts/classicWorkers.mjs'
import { nameLaterFiles, preloadFirstScreen, runAhead } from './scripts/firstScreen.mjs'
import { iconFontAsFile } from './scripts/iconFontAsFile.mjs'
import { usedIconWeights } from './scripts/iconWeights.mjs'
import { joinScripts } from './scripts/joinScripts.mjs'
import { languageFiles } from './scripts/languageFiles.mjs'
import { securityHeaders } from './server/headers.ts'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** Stands beside the engine, but needs a browser. */
const ENGINE_IN_BROWSER = 'wasm-engine/browser.test.ts'

/** On a busy machine files take long to load, databases to start and the application to answer. */
const PATIENCE = { testTimeout: 240_000, hookTimeout: 240_000 }

const APPLICATION = ['index.html', 'src/app/main.ts', 'src/app/firstRequests.ts']
/** The board, and then what stands around it. */
const MAIN_VIEW = 'src/views/main/MainView.vue'
const ANALYSIS_SCREEN = 'src/views/main/AnalysisScreen.vue'
const ANALYSIS = [...APPLICATION, MAIN_VIEW, ANALYSIS_SCREEN]

/** What comes up by itself around the first board. */
const PANELS = [
  'src/analysis/cloud/ChessDbPanel.vue',
  'src/views/main/layout/DesktopAnalysisWorkspace.vue',
  'src/views/main/movePanel/MovePanel.vue',
  'src/analysis/scoreGraph/ScoreGraphPanel.vue',
]

/** What greets a new visitor on the first board, and what one tap lays over that. */
const LAYERS = [
  'src/views/main/welcome/WelcomeLayers.vue',
  'src/views/main/drawer/AppDrawer.vue',
  'src/views/main/bars/ToolMenu.vue',
  'src/views/main/bars/FloatBar.vue',
  'src/analysis/thinking/EngineQuickSettings.vue',
]

/** What somebody who has a board before them opens next. */
const LATER = [
  'src/library/home/RecordsView.vue',
  'src/library/collection/CollectionView.vue',
  'src/library/allRecords/RecordsListView.vue',
  'src/library/saving/SaveGameDialog.vue',
  'src/analysis/study/StudyView.vue',
  'src/app/settings/SettingsView.vue',
  'src/views/main/GameAnalysisDialogs.vue',
  'src/views/main/importing/ImportLayers.vue',
  'src/views/main/boardExport/BoardExport.vue',
  'src/board/EditBoardPanel.vue',
  'src/board/EditBoardHeader.vue',
]

/** From the one that needs least to the one that needs most, which nearly everybody opens first. */
const PAGES = {
  basics: [
    'assistant-engine.html',
    'src/engine/assistant/main.ts',
    'src/app/firstRequests.ts',
    'src/app/auth/firstTexts.ts',
  ],
  login: [
    'auth/index.html',
    'src/app/auth/main.ts',
    'src/app/auth/firstTexts.ts',
    'src/app/auth/LoginView.vue',
    'src/app/auth/SetupProfileView.vue',
  ],
  application: APPLICATION,
  board: [...APPLICATION, MAIN_VIEW],
  analysis: ANALYSIS,
  panels: [...ANALYSIS, ...PANELS],
  layers: [...ANALYSIS, ...PANELS, ...LAYERS],
  later: [...ANALYSIS, ...PANELS, ...LAYERS, ...LATER],
}

/** By page. */
const RUN_AHEAD = {
  '/index.html': 'src/app/firstRequests.ts',
  '/auth/index.html': 'src/app/auth/firstTexts.ts',
}

export default defineConfig({
  // Routes stand after "#". A missing file must be missing, not the entry page under its name.
  appType: 'mpa',
  plugins: [
    vue(),
    iconFontAsFile(),
    usedIconWeights(at('./src')),
    classicWorkers(),
    languageFiles(),
    preloadFirstScreen({ first: MAIN_VIEW, after: [ANALYSIS_SCREEN, ...PANELS] }),
    runAhead(RUN_AHEAD),
    nameLaterFiles([...LAYERS, ...LATER]),
  ],
  resolve: { alias: { '@': at('./src') } },
  // Components take their texts by `useI18n`, so the older way needs no place in the release.
  define: { __VUE_I18N_LEGACY_API__: false, __INTLIFY_PROD_DEVTOOLS__: false },
  server: {
    headers: securityHeaders,
    proxy: { '/api': `http://127.0.0.1:${process.env.API_PORT ?? 8787}` },
  },
  build: {
    outDir: 'dist/web',
    emptyOutDir: true,
    // Browsers older than this are told so by the entry page's guard.
    target: 'es2020',
    rolldownOptions: {
      input: [
        'index.html',
        'auth/index.html',
        'guide/index.html',
        'assistant-engine.html',
        ...readdirSync(at('legal')).map((name) => `legal/${name}`),
      ].map(at),
      output: {
        codeSplitting: {
          groups: [
            ...joinScripts(PAGES),
            ...Object.values(RUN_AHEAD).map((module) => ({
              name: 'first',
              test: (id: string) => id === at(module),
            })),
          ],
        },
      },
    },
  },
  // The engine's worker is a classic script. Its names must not meet those of the engine's loader.
  worker: { format: 'iife' },
  test: {
    // One for each core, also where there are two: tests wait a third of their time.
    maxWorkers: '100%',
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{src,server,wasm-engine,scripts}/**/*.test.ts'],
          exclude: [ENGINE_IN_BROWSER],
          setupFiles: ['tests/support/closeMessages.ts', 'tests/support/patientWaiting.ts'],
          ...PATIENCE,
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: ['tests/**/*.test.ts', ENGINE_IN_BROWSER],
          globalSetup: 'tests/support/application.ts',
          ...PATIENCE,
          // There a message may also be gone before anybody looks.
          retry: 1,
          expect: { poll: { timeout: 60_000 } },
        },
      },
    ],
  },
})
