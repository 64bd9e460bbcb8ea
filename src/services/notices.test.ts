/*
 * Checks the choice of a notice's text, the rule for when a dialog is due, and the limit on
 * remembered notices. Times are passed in as arguments, so no clock has to be faked.
 */
import { expect, it } from 'vitest'
import type { Notice } from './clientConfig'
import { noticeTexts, rememberNoticeShown, shouldShowNotice } from './notices'

it.each([
  [{ title: 'plain' }, 'plain'],
  [{ title: 'plain', title_i18n: { 'vi-VN': 'viet', 'zh-CN': '中' } }, 'viet'],
  [{ title: 'plain', title_i18n: { 'vi-VN': ' ', 'zh-CN': '中' } }, '中'],
  [{ title: 'plain', title_i18n: { 'en-US': 'english' } }, 'plain'],
  [{ title: ' ', title_i18n: { 'en-US': 'english' } }, 'english'],
  [{}, ''],
])('reads the title of %j to a Vietnamese as "%s"', (notice, title) => {
  expect(noticeTexts(notice, 'vi-VN').title).toBe(title)
})

/**
 * Two minutes apart across local midnight: the daily rule compares calendar days, not spans of 24
 * hours.
 */
const late = new Date(2026, 4, 1, 23, 59).getTime()
const nextDay = new Date(2026, 4, 2, 0, 1).getTime()

it.each<[Notice, boolean]>([
  [{ id: 'new' }, true],
  [{ id: 'seen' }, false],
  [{ id: 'seen', repeat: 'daily' }, true],
  [{ id: 'today', repeat: 'daily' }, false],
  [{ id: 'today', repeat: 'always' }, true],
  [{ id: 'new', until: new Date(late).toISOString() }, false],
  [{ id: 'new', until: 'some day' }, true],
  [{ id: 'new', style: 'banner' }, false],
])('shows the dialog of %j: %s', (notice, shown) => {
  const seen = { seen: late, today: nextDay }
  // The spread comes last, so the row with a banner overrides the default style.
  expect(shouldShowNotice({ style: 'dialog', ...notice }, seen, nextDay)).toBe(shown)
})

it('remembers the last twenty notices', () => {
  let seen = {}
  for (let time = 1; time <= 20; time++) seen = rememberNoticeShown(seen, `${time}`, time)
  // Showing 1 again makes 2 the oldest, so the next new notice pushes out 2, although 1 was
  // entered first.
  seen = rememberNoticeShown(seen, '1', 21)
  expect(Object.keys(rememberNoticeShown(seen, 'new', 22))).not.toContain('2')
  expect(seen).toMatchObject({ 1: 21, 2: 2 })
})
