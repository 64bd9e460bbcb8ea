// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { showToast } from 'vant'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { applyLocale } from '@/locales'
import { toSkinDescriptor } from '@/services/skinRecord'
import { skinsApi } from '@/services/skinsApi'
import { useSettingsStore } from './settings'
import {
  defaultEngineSettings,
  defaultThinkingSettings,
  defaultUiSettings,
} from './settings/defaults'
import { type PersistedSettings, readPersistedSettings } from './settings/persistedSettings'

// Replaces the exports of vant with mocks, so that the calls of showToast can be counted and no
// toast is drawn.
vi.mock('vant')

const KEY = 'pikafish_settings'

// Stored settings and the Pinia instance both outlive a test, so both are renewed; otherwise
// useSettingsStore would hand back the store of the test before.
beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  vi.restoreAllMocks()
})

/** Every setting, by its way through the groups. */
function settingsOf(group: object, way = ''): { path: string; value: unknown }[] {
  // Only names that match the pattern are entered as groups. thinking_settings holding chessdb
  // holding query gives the path "thinking_settings.chessdb.query", while objects such as
  // boardSkin and boardCrop count as one value.
  return Object.entries(group).flatMap(([name, value]) =>
    /_settings$|^chessdb$|^book$/.test(name)
      ? settingsOf(value, `${way}${name}.`)
      : { path: way + name, value },
  )
}

/**
 * A string is stored untouched, which lets a test store broken JSON; anything else is serialised
 * first. Storage must be filled before load() runs, and changed is what load() answers.
 */
function loadStored(stored: unknown) {
  localStorage.setItem(KEY, typeof stored === 'string' ? stored : JSON.stringify(stored))
  const settings = useSettingsStore()
  return { settings, changed: settings.load() }
}

describe('loading', () => {
  it('lets a first start choose its threads and keeps the defaults', () => {
    const settings = useSettingsStore()
    expect(settings.load()).toBe(false)
    expect(settings.uiSettings).toMatchObject({ hashAuto: true, threadsInit: true, language: null })
    expect(settings.engineSettings.Hash).toBe(128)
  })

  // The first text is cut off and cannot be parsed. The others are valid JSON but hold an array, a
  // string and null where an object of groups is expected.
  it.each(['{"ui_settings":', '[]', '"text"', 'null'])('starts with defaults from %s', (text) => {
    const { settings, changed } = loadStored(text)
    expect(changed).toBe(false)
    expect(settings.uiSettings.displayMode).toBe('analyze')
  })

  it('reads engine options as numbers and drops what it cannot use', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
    // "256" becomes the number 256 and 12.7 is cut to 12. "many" gives no number, so Threads stays
    // at 1, and Ponder is dropped; one warning names both.
    const { settings, changed } = loadStored({
      engine_settings: { Hash: '256', Threads: 'many', Ponder: true, 'Skill Level': 12.7 },
    })
    expect(settings.engineSettings).toMatchObject({ Hash: 256, Threads: 1, 'Skill Level': 12 })
    expect(settings.engineSettings).not.toHaveProperty('Ponder')
    expect(warn.mock.calls[0]?.[0]).toContain('Threads, Ponder')
    expect(changed).toBe(true)
  })

  // A base that needs no repair by itself, so a row that spreads it shows the effect of its own
  // entry alone. Rows about a missing flag leave the base out, since it would supply that flag.
  const ui = { hashAuto: true, desktopBoardRatioCustom: false, workspacePlacementCustom: true }
  // Each row holds a name, the stored ui_settings, the values expected after loading, and whether
  // load() reports a change. Not every correction is reported: a split of 0.8 becomes 0 and the
  // answer is still false.
  it.each([
    ['an old pure mode', { ...ui, pureMode: true }, { displayMode: 'play' }, true],
    ['no choice of hash', { ...ui, hashAuto: 'x' }, { hashAuto: true, threadsInit: false }, true],
    ['an undecided hash', { ...ui, hashAuto: null }, { hashAuto: null, threadsInit: false }, false],
    [
      'a moved divider',
      { hashAuto: true, desktopBoardRatio: 0.5 },
      { desktopBoardRatioCustom: true },
      true,
    ],
    [
      'an accidental placement',
      { hashAuto: true, workspacePlacement: 'left' },
      { workspacePlacement: 'center' },
      true,
    ],
    [
      'a chosen placement',
      { ...ui, workspacePlacement: 'left' },
      { workspacePlacement: 'left' },
      false,
    ],
    [
      'a split outside its range',
      { ...ui, desktopLeftPanelSplit: 0.8 },
      { desktopLeftPanelSplit: 0 },
      false,
    ],
    [
      'a split at its edge',
      { ...ui, desktopLeftPanelSplit: 0.25 },
      { desktopLeftPanelSplit: 0.25 },
      false,
    ],
    [
      'wrong crop entries',
      { ...ui, boardCrop: { '': 'original', a: 'crop', b: 'original' } },
      { boardCrop: { b: 'original' } },
      false,
    ],
    ['a key of a later version', { ...ui, later: 7 }, { later: 7 }, false],
    ['a lost skin', { ...ui, boardSkin: null }, { boardSkin: { name: 'default' } }, false],
    ['a lost piece size', { ...ui, pieceScaleRate: null }, { pieceScaleRate: 100 }, false],
  ])('repairs %s', (_, stored, expected, writeBack) => {
    // The same damaged thinking_settings go with every row: a null chessdb comes back as the
    // default group, and a book with only max_ply gets its min_games. The rows that expect false
    // show that filling such gaps is not reported as a change.
    const { settings, changed } = loadStored({
      thinking_settings: { enable_hint: false, chessdb: null, book: { max_ply: 8 } },
      ui_settings: stored,
    })
    expect(settings.uiSettings).toMatchObject(expected)
    expect(settings.uiSettings).not.toHaveProperty('pureMode')
    expect(settings.thinkingSettings).toMatchObject({
      chessdb: { query: true },
      book: { max_ply: 8, min_games: 0 },
    })
    expect(changed).toBe(writeBack)
  })

  const defaults: PersistedSettings = {
    engine_settings: defaultEngineSettings(),
    thinking_settings: defaultThinkingSettings(),
    ui_settings: defaultUiSettings(),
    auto_analyze_scope: 'mainline',
  }
  it.each(settingsOf(defaults))('takes the default where $path is of another kind', (setting) => {
    const path = setting.path.split('.')
    // A boolean setting is tried with 7 and any other with true, then each with an empty array,
    // which fits none of them.
    for (const wrong of [typeof setting.value === 'boolean' ? 7 : true, []]) {
      // Builds the nesting from the inside out: "thinking_settings.chessdb.query" with 7 becomes {
      // thinking_settings: { chessdb: { query: 7 } } }. Everything else is absent, so the result
      // must equal the defaults in full.
      const stored = path.reduceRight<unknown>((part, name) => ({ [name]: part }), wrong)
      const { settings } = readPersistedSettings({ ui_settings: {}, ...Object(stored) }, defaults)
      expect(settings).toEqual(defaults)
    }
  })

  it('writes back what it read, keys of a later version included', () => {
    const { settings } = loadStored({ ui_settings: { later: 7 }, auto_analyze_scope: 'all' })
    settings.save()
    const stored = JSON.parse(localStorage.getItem(KEY) ?? '')
    expect(stored).toMatchObject({ ui_settings: { later: 7 }, auto_analyze_scope: 'all' })
  })
})

describe('with other pages open', () => {
  const stored = () => JSON.parse(localStorage.getItem(KEY) ?? '')
  /** Another page changes what is stored, and this one may hear of it. */
  function changeElsewhere(change: (settings: ReturnType<typeof stored>) => void, heard = true) {
    const settings = stored()
    change(settings)
    // A browser sends no storage event to the page that did the writing, so it is dispatched by
    // hand below. With heard set to false this page gets no notice and can meet the change only in
    // storage.
    localStorage.setItem(KEY, JSON.stringify(settings))
    if (!heard) return
    window.dispatchEvent(new StorageEvent('storage', { key: KEY }))
    // Moves the fake clock on, so that a reaction delayed by up to 100 ms has run before the test
    // looks. This needs the fake timers of beforeEach.
    vi.advanceTimersByTime(100)
  }

  let settings: ReturnType<typeof useSettingsStore>
  beforeEach(() => {
    vi.useFakeTimers()
    settings = useSettingsStore()
    settings.load()
    // Puts a full set of settings into storage, which changeElsewhere reads before it changes
    // anything.
    settings.save()
  })
  afterEach(() => void vi.useRealTimers())

  it('stores only what was changed here', () => {
    changeElsewhere(({ engine_settings, thinking_settings, ui_settings }) => {
      engine_settings['Skill Level'] = 0
      thinking_settings.chessdb.disable_ply = 20
      ui_settings.boardCrop.slate = 'original'
    }, false)
    // Both pages have now changed different entries of chessdb and boardCrop. Storing must merge
    // entry by entry, since writing whole groups would lose disable_ply 20 and the slate entry.
    settings.uiSettings.playSound = false
    settings.thinkingSettings.chessdb.always_use_egtb = false
    settings.setBoardCrop({ name: 'paper' }, 'original')
    settings.markChanged()
    expect(stored()).toMatchObject({
      engine_settings: { 'Skill Level': 0 },
      thinking_settings: { chessdb: { disable_ply: 20, always_use_egtb: false } },
      ui_settings: { playSound: false, boardCrop: { slate: 'original', paper: 'original' } },
    })
    // Choosing "crop" takes the paper entry away, and saving has to carry that removal into
    // storage while slate, written by the other page, stays.
    settings.setBoardCrop({ name: 'paper' }, 'crop')
    settings.save()
    expect(stored().ui_settings.boardCrop).toEqual({ slate: 'original' })
  })

  it('takes over what they changed, but neither a change under way nor how their window is used', () => {
    // Taken before the other page's change, so the check of disable_ply below proves that the
    // group is updated in place and references to it stay current.
    const { chessdb } = settings.thinkingSettings
    // Not saved yet, so 110 outlasts the 90 that arrives from the other page and is what save()
    // stores later. displayMode stays "analyze" here, yet storage keeps "play" because this page
    // never changed it.
    settings.uiSettings.pieceScaleRate = 110
    changeElsewhere(({ engine_settings, thinking_settings, ui_settings }) => {
      engine_settings['Skill Level'] = 0
      thinking_settings.chessdb.disable_ply = 20
      Object.assign(ui_settings, { pieceScaleRate: 90, displayMode: 'play', playSound: false })
    })
    expect(settings.engineSettings['Skill Level']).toBe(0)
    expect(chessdb.disable_ply).toBe(20)
    expect(settings.uiSettings).toMatchObject({
      pieceScaleRate: 110,
      displayMode: 'analyze',
      playSound: false,
    })
    expect([settings.revision, settings.engineRevision]).toEqual([1, 1])
    settings.save()
    expect(stored().ui_settings).toMatchObject({ pieceScaleRate: 110, displayMode: 'play' })
  })

  it('has the engine follow where its settings were changed, and only there', () => {
    settings.uiSettings.playSound = false
    settings.markChanged()
    settings.engineSettings['Skill Level'] = 3
    // Something else was stored while the user still moved the slider.
    settings.save()
    settings.markChanged()
    settings.markChanged()
    expect([settings.revision, settings.engineRevision]).toEqual([3, 1])
  })

  it('leaves the engine to an analysis that has it on other settings, until it ends', () => {
    const own = { Threads: settings.engineSettings.Threads }
    // While the settings are held, 7 belongs to the analysis: save() leaves the 3 of the other
    // page in storage, and that 3 does not replace the live 7.
    settings.holdEngineSettings(own)
    settings.engineSettings.Threads = 7
    changeElsewhere(({ engine_settings }) => Object.assign(engine_settings, { Threads: 3 }))
    settings.save()
    expect([settings.engineSettings.Threads, stored().engine_settings.Threads]).toEqual([7, 3])
    // The earlier value is put back before the hold ends. On release the store takes over the 3
    // that was stored meanwhile.
    Object.assign(settings.engineSettings, own)
    settings.holdEngineSettings(null)
    expect(settings.engineSettings.Threads).toBe(3)
  })
})

it('names the default skins in the language of a first start, and in any that comes later', () => {
  // The language has to be faked before the store loads. "en-GB" is stored as "en-US", and
  // ensureLanguage writes it without a separate save().
  vi.spyOn(navigator, 'language', 'get').mockReturnValue('en-GB')
  const settings = useSettingsStore()
  settings.load()
  settings.ensureLanguage()
  const { ui_settings: stored } = JSON.parse(localStorage.getItem(KEY) ?? '')
  expect(stored).toMatchObject({ language: 'en-US', boardSkin: { text: 'Default board' } })
  applyLocale('zh-CN')
  expect(settings.uiSettings.boardSkin.text).toBe('默认棋盘')
})

it('switches cloud moves off together with the cloud lookup, and says so only then', () => {
  const { settings } = loadStored({ thinking_settings: { chessdb: { query: false } } })
  // Loading has already switched auto_move off, so the first markChanged finds nothing to correct
  // and shows no toast. Turning it on while query is false is what brings the single toast.
  expect(settings.thinkingSettings.chessdb.auto_move).toBe(false)
  settings.markChanged()
  expect(showToast).not.toHaveBeenCalled()

  settings.thinkingSettings.chessdb.auto_move = true
  settings.markChanged()
  expect(settings.thinkingSettings.chessdb.auto_move).toBe(false)
  expect(showToast).toHaveBeenCalledOnce()
})

it('records an untrimmed board once, and only for a skin with a name', () => {
  const settings = useSettingsStore()
  // The answer tells whether anything changed: a blank name and a repeated "original" give false,
  // while "crop" gives true because it removes the entry.
  expect(settings.setBoardCrop({ name: '' }, 'original')).toBe(false)
  expect(settings.setBoardCrop({ name: 'x' }, 'original')).toBe(true)
  expect(settings.setBoardCrop({ name: 'x' }, 'original')).toBe(false)
  expect(settings.setBoardCrop({ name: 'x' }, 'crop')).toBe(true)
  expect(settings.uiSettings.boardCrop).toEqual({})
})

describe('refreshing the chosen skin', () => {
  const slate = toSkinDescriptor({ name: 'slate', text: 'Old', ext: 'webp' })

  it('takes over the new title but not over a skin chosen meanwhile', async () => {
    const settings = useSettingsStore()
    vi.spyOn(skinsApi, 'detail').mockImplementation(async () => ({
      status: 200,
      data: { code: 0, msg: '', data: { title: 'New' } },
    }))
    // The skin is set as a copy, so the shared slate keeps the text "Old" that the second half
    // relies on.
    settings.uiSettings.boardSkin = { ...slate }
    expect(await settings.refreshCurrentSkinInfo('board')).toBe(true)
    expect(settings.uiSettings.boardSkin).toMatchObject({ name: 'slate', text: 'New' })

    // Not awaited yet, so the skin changes to paper while the request is under way. The answer for
    // slate must then be discarded: the result is false and the text stays "Old".
    const late = settings.refreshCurrentSkinInfo('board')
    settings.uiSettings.boardSkin = { ...slate, name: 'paper' }
    expect(await late).toBe(false)
    expect(settings.uiSettings.boardSkin.text).toBe('Old')
  })

  it('asks nothing for the default skin', async () => {
    const detail = vi.spyOn(skinsApi, 'detail')
    expect(await useSettingsStore().refreshCurrentSkinInfo('board')).toBe(false)
    expect(detail).not.toHaveBeenCalled()
  })
})
