import { expect, it } from 'vitest'
import { readRecordForm, recordFieldsOf } from './recordForm'

it('keeps what the form doesn’t know of', () => {
  const info = {
    title: 'Final',
    red_player: 'Lin Yue',
    tags: ['rook ending', 'cup'],
    meta: { source_file: 'a.xqf', event: 'Cup', round: '3' },
  }
  const form = readRecordForm(info, 'Untitled')
  form.red = ''
  Object.assign(form.details, { event: '  ', place: ' Hangzhou ' })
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

it('takes tags apart at commas and blanks of every kind', () => {
  const form = { ...readRecordForm(null, 'Untitled'), tags: ' one,two，three  four,' }
  expect(recordFieldsOf(form, null)).toMatchObject({
    title: 'Untitled',
    tags: ['one', 'two', 'three', 'four'],
  })
})
