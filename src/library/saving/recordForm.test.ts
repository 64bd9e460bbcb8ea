/*
 * Takes records through the form and back, and checks that untouched values survive, that only
 * changes are sent, and that result words in each supported language lead back to the stored
 * result.
 */
import { expect, it } from 'vitest'
import { SUPPORTED_LANGUAGES } from '@/core/languages'
import { recordToInfo } from '@/core/records/fileInfo'
import { applyLocale, translate } from '@/locales'
import { changedFieldsOf, readRecordForm, recordFieldsOf } from './recordForm'

it('keeps what the form doesn’t know of', () => {
  const info = {
    title: 'Final',
    red_player: 'Lin Yue',
    tags: ['rook ending', 'cup'],
    meta: { source_file: 'a.xqf', event: 'Cup', round: '3' },
  }
  // The tags become the text "rook ending cup". As that text isn't edited, the original array
  // comes back, and "rook ending" isn't split in two.
  const form = readRecordForm(info, 'Untitled')
  form.red = ''
  Object.assign(form.details, { event: '  ', place: ' Hangzhou ' })
  // The emptied player turns into null, the blank event is deleted from the metadata, and the
  // place is trimmed. The file name, which the form has no field for, stays.
  expect(recordFieldsOf(form, info)).toEqual({
    title: 'Final',
    red_player: null,
    black_player: null,
    result: null,
    tags: ['rook ending', 'cup'],
    visibility: 'private',
    meta: { source_file: 'a.xqf', round: '3', place: 'Hangzhou' },
  })
})

it('sends of a record what was changed, and leaves the rest as another device may have it now', () => {
  const info = { title: '', tags: ['cup'], meta: { event: 'Cup' } }
  const form = { ...readRecordForm(info, 'Untitled'), red: 'Lin' }
  // The empty title reads as "Untitled" both before and after, so it doesn't count as a change.
  expect(changedFieldsOf(form, info, 'Untitled')).toEqual({ red_player: 'Lin' })
})

it('takes tags apart at commas and blanks of every kind', () => {
  const form = { ...readRecordForm(null, 'Untitled'), tags: ' one,two，three  four,' }
  expect(recordFieldsOf(form, null)).toMatchObject({
    title: 'Untitled',
    tags: ['one', 'two', 'three', 'four'],
  })
})

it.each(SUPPORTED_LANGUAGES)(
  'speaks of results in words that are understood again: %s',
  (locale) => {
    applyLocale(locale)
    for (const result of ['1-0', '0-1', '1/2-1/2']) {
      const form = readRecordForm({ result }, '')
      expect(translate('saveGame.resultPlaceholder')).toContain(form.result)
      expect(recordToInfo({ result: form.result })).toEqual({ result })
      // The form holds the localized word; since it equals the text of the stored result, the
      // stored code is returned.
      expect(recordFieldsOf(form, { result })).toMatchObject({ result })
    }
  },
)
