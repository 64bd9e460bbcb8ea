/*
 * Pins languageFor for codes outside the supported list; lowercase "zh-tw" gets zh-CN because
 * codes are compared with their case.
 */
import { expect, it } from 'vitest'
import { languageFor } from './languages'

it.each([
  ['zh-HK', 'zh-TW'],
  ['zh-Hant-CN', 'zh-TW'],
  ['zh-SG', 'zh-CN'],
  ['fr-CA', 'en-US'],
  ['ja', 'zh-CN'],
  ['zh-tw', 'zh-CN'],
])('a browser in %s gets %s', (browser, language) => {
  expect(languageFor(browser)).toBe(language)
})
