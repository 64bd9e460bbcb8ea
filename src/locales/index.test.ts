// @vitest-environment happy-dom
import { Locale } from 'vant'
import { expect, it } from 'vitest'
import { applyLocale, i18n, translate } from './index'

// Every language is in `includedTexts` here, so `applyLocale` changes all three places before it
// returns and the test needs no waiting.
it('switches every text, the control kit and the document', () => {
  applyLocale('zh-TW')
  expect(translate('library.openFile')).toBe('開啟棋譜')
  expect(Locale.messages()).toMatchObject({ confirm: '確認' })
  expect(document.documentElement.lang).toBe('zh-TW')

  // Going on from zh-TW shows that a later call replaces what an earlier one has set.
  applyLocale('en-US')
  expect(translate('library.openFile')).toBe('Open game')
  expect(Locale.messages()).toMatchObject({ confirm: 'Confirm' })
  expect(document.documentElement.lang).toBe('en-US')
})

// `tlh` itself becomes the locale. Having no texts for it, vue-i18n falls back to the default
// language, while the document gets the result of `textLanguage`.
it('speaks Simplified Chinese for a code that nobody knows', () => {
  applyLocale('tlh')
  expect(translate('library.openFile')).toBe('打开棋谱')
  expect(document.documentElement.lang).toBe('zh-CN')
})

// In English 0 takes the same form as 2, and only 1 has the singular.
it.each([
  ['en-US', 0, '0 notes', 'lines'],
  ['en-US', 1, '1 note', 'line'],
  ['en-US', 2, '2 notes', 'lines'],
  ['zh-CN', 3, '3注', '条'],
])('counts in %s: %i', (locale, count, notes, unit) => {
  // vue-i18n picks the form by a named `n` as well as by a bare number. `translate` takes only
  // named arguments, so the unit is asked of `i18n` directly.
  applyLocale(locale)
  expect(translate('gui.moveTags.commentCount', { n: count })).toBe(notes)
  expect(i18n.global.t('settings.multiPv.unit', count)).toBe(unit)
})

// The title holds signs that mean something in a message (`{name}`, `|`, `@:`) or in a string
// replacement (`$&`). An argument must go in after the message has been parsed, and not be parsed
// again.
it("shows users' words as they are, whatever signs they hold", () => {
  applyLocale('en-US')
  const title = '$& {name} | @:gui.close <b>'
  expect(translate('gui.menu.backToBook', { title })).toBe(`Back to ${title}`)
})

// An empty text counts as a text, so neither its key nor another language's text takes its place.
// A missing argument leaves its brackets with nothing between them.
it('shows nothing for an empty text or a missing argument', () => {
  applyLocale('zh-CN')
  expect(translate('gui.editBoard.turnCaption')).toBe('')
  expect(translate('gui.menu.backToFolder')).toBe('回到「」')
})
