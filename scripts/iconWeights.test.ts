/*
 * Pins down which icons weightedIcons finds in a template and which weights it reads for each.
 */
import { expect, it } from 'vitest'
import { weightedIcons } from './iconWeights.mjs'

// The first case has a quoted ">", which must not end the tag.
it.each([
  ['<PhCheck v-if="size > 8" class="mark" weight="bold" />', [['PhCheck', ['bold']]]],
  [`<PhStar :weight="kept ? 'fill' : 'regular'" />`, [['PhStar', ['fill', 'regular']]]],
  ['<PhStar :weight="weight" />', [['PhStar', []]]],
  ['<component :is="icon" weight="bold" />', [['component', ['bold']]]],
  ['<PhCheck /> <b style="font-weight: bold" /> <ScoreGraph weight="fill" />', []],
])('reads the weights of %s', (template, icons) => {
  expect(weightedIcons(template)).toEqual(icons)
})
