/*
 * Feeds readJpegSize byte sequences put together from small segments, and checks which give a size
 * and which give null. The last test holds isPreparedJpeg to its limit on the width.
 */
import { expect, it } from 'vitest'
import { isPreparedJpeg, readJpegSize } from './jpegSize'

const START = [0xff, 0xd8]
/**
 * The length 4 counts its own two bytes, and 0xc4 lies among the frame markers without being one.
 */
const TABLE = [0xff, 0xc4, 0, 4, 1, 2]
/**
 * Height stands before width, high byte first: 1920 becomes 7, 128.
 */
const frame = (marker: number, width: number, height: number) => [
  0xff,
  marker,
  0,
  11,
  8,
  height >> 8,
  height & 255,
  width >> 8,
  width & 255,
  3,
  0,
  0,
  0,
]
const size = (...parts: number[][]) => readJpegSize(Uint8Array.from(parts.flat()))

it('finds the size of a JPEG behind whatever stands before it', () => {
  const full = { width: 1920, height: 1080 }
  expect(size(START, frame(0xc0, 1920, 1080))).toEqual(full)
  // The lone 0xff is a fill byte, and 0xff 0x01 is a marker without a length.
  expect(size(START, [0xff], [0xff, 0x01], TABLE, frame(0xc2, 1920, 1080))).toEqual(full)
})

it.each([
  ['a picture of another kind', [[0x89, 0x50], frame(0xc0, 9, 9)]],
  ['a scan without a frame', [START, TABLE, [0xff, 0xda], frame(0xc0, 9, 9)]],
  ['a table that would never end', [START, [0xff, 0xe0, 0, 0], frame(0xc0, 9, 9)]],
  ['a frame that is cut off', [START, frame(0xc0, 9, 9).slice(0, 8)]],
  [
    'a frame behind what only looks like a table',
    [START, [0xff, 0, 0, 4, 1, 2], frame(0xc0, 9, 9)],
  ],
  ['a frame without a height', [START, frame(0xc0, 9, 0)]],
])('gives up on %s', (_, parts) => {
  expect(size(...parts)).toBeNull()
})

it('sends a JPEG as it is up to 1920 pixels a side', () => {
  const isPrepared = (width: number) =>
    isPreparedJpeg(Uint8Array.from([...START, ...frame(0xc0, width, 1080)]))
  expect([isPrepared(1920), isPrepared(1921)]).toEqual([true, false])
})
