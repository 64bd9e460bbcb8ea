/*
 * Checks which version of a game gets attached to a message, and how its preview and size are
 * worded.
 */
import { expect, it, vi } from 'vitest'
import { buildRecordAttachment, previewOf, sizeLabel } from './recordAttachment'

const KIB = 1024
const broken = () => {
  throw new Error('no game')
}

// 100 * 1024 characters of three bytes make 307200 bytes, above the limit of 262144, so the main
// line goes instead. 256 * 1024 letters would just fit, but the position line added to them
// exceeds the limit.
it.each([
  ['full', 'a short game', () => 'all', () => 'main'],
  // Three bytes each.
  ['mainline', 'many variations', () => '象'.repeat(100 * KIB), () => 'main'],
  ['mainline', 'a game that fails to be written whole', broken, () => 'main'],
  ['tooLarge', 'a long game', () => 'x'.repeat(256 * KIB), () => 'x'.repeat(256 * KIB)],
  ['empty', 'no text at all', broken, () => ' \n'],
])('answers %s for %s', (outcome, _, full, mainline) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const attached = buildRecordAttachment({ full, mainline, fen: 'FEN w', ply: 3 })
  expect(attached.ok ? attached.kind : attached.reason).toBe(outcome)
  if (attached.ok) {
    expect(attached.text).toMatch(/^(all|main)\n\{Current position \| FEN: FEN w \| ply: 3\}\n$/)
  }
})

it('shows the beginning of a record', () => {
  // Seven lines: the first loses its last character, and "f" gives way to the closing ellipsis.
  const lines = ['x'.repeat(121), ...'abcdef']
  expect(previewOf(lines.join('\n'))).toBe(`${'x'.repeat(120)}…\na\nb\nc\nd\ne\n…`)
  expect([1000, 1536].map(sizeLabel)).toEqual(['1000 B', '1.5 KB'])
})
