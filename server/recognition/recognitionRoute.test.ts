/*
 * Posts pictures to a running server and checks what the recognition route answers. Refusals too
 * come with HTTP status 200, so the tests tell outcomes apart by the code in the body. All tests
 * share one server and one replaced AbortSignal.timeout, which the test of slow pictures overrides
 * for a single call.
 */
import { readFileSync } from 'node:fs'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { TestServer } from '../../tests/support/testServer'

let server: TestServer

beforeAll(async () => {
  server = await TestServer.start()
  // On a busy machine a picture may take longer than a server gives it.
  const { timeout } = AbortSignal
  // The original was taken out beforehand, or the replacement would call itself. The 20 seconds of
  // the queue become 200.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => timeout.call(AbortSignal, 10 * ms))
})

afterAll(() => server.stop())

function send(bytes: Uint8Array, client = '192.0.2.7') {
  const body = new FormData()
  body.append('image', new Blob([new Uint8Array(bytes)], { type: 'image/jpeg' }), 'board.jpg')
  return server.ask('/board_recognition', { body, headers: { 'X-Forwarded-For': client } })
}

const picture = (name: string) => readFileSync(new URL(`testPictures/${name}.jpg`, import.meta.url))

/**
 * Enough of the file to pass the route's own checks, so it takes a place in the queue before it
 * turns out unreadable.
 */
const cutOff = () => picture('screen').subarray(0, 700)

it.each([
  [
    'screen',
    { perspective: 'w', fen: '3a2b2/r2ka2n1/Nc2b4/p1p3PPN/1c2R4/p8/2n1P4/3A1A3/9/R1B1KrB2 w' },
  ],
  ['photo', { perspective: 'b', fen: 'r1ba2bn1/3k2P2/9/2P5N/P8/2C1C4/6n1R/4K3p/2R1A4/N1B2AB2 w' }],
  // The same board as on the screen, on its side in a long picture.
  [
    'chat',
    { perspective: 'w', fen: '3a2b2/r2ka2n1/Nc2b4/p1p3PPN/1c2R4/p8/2n1P4/3A1A3/9/R1B1KrB2 w' },
  ],
])('reads the position of a %s', async (name, position) => {
  expect(await send(picture(name))).toMatchObject({ status: 200, code: 200, data: position })
})

it('says so when a picture shows no board', async () => {
  expect(await send(picture('otherGame'))).toMatchObject({ status: 200, code: 400, data: null })
  expect(await send(drawnOften(50))).toMatchObject({ status: 200, code: 400, data: null })
})

it.each([
  ['is no JPEG', () => Buffer.from('a text'), 415],
  ['is cut off', cutOff, 415],
  ['is drawn again and again', () => drawnOften(51), 415],
  ['claims to be gigantic', () => withSize(picture('screen'), 60_000), 413],
])('refuses in words what %s', async (_, bytes, code) => {
  const answer = await send(bytes())
  expect(answer).toMatchObject({ status: 200, code, data: null })
  expect(answer.msg).not.toBe('')
})

/** An even grey that is drawn in full and then sharpened by nothing, again and again. */
function drawnOften(scans: number): Buffer {
  const hex = (text: string) => Buffer.from(text.replaceAll(' ', ''), 'hex')
  // One long scan and `scans` - 1 short ones: 50 are just allowed and reach the recognition, 51
  // are refused before it.
  return Buffer.concat([
    hex('ffd8 ffdb0043 00'),
    Buffer.alloc(64, 1),
    hex('ffc2000b 08 0780 0780 01 011100'),
    hex(`ffc40014 00 01 ${'00'.repeat(15)} 00`),
    hex(`ffc40014 10 01 ${'00'.repeat(15)} e0`),
    hex('ffda0008 010100 000000'),
    Buffer.alloc(7200),
    ...Array<Buffer>(scans - 1).fill(hex('ffda0008 010100 013f00 7ffe8407')),
    hex('ffd9'),
  ])
}

function withSize(jpeg: Buffer, side: number): Buffer {
  // After the marker come two bytes of length and one of precision, then height and width in two
  // bytes each, so a side can be 65,535 at most.
  const frame = jpeg.indexOf(Buffer.from([0xff, 0xc0]))
  const changed = Buffer.from(jpeg)
  changed.writeUInt16BE(side, frame + 5)
  changed.writeUInt16BE(side, frame + 7)
  return changed
}

it('says so when a picture takes too long', async () => {
  // A signal that has already run out makes the wait for the worker fail at once, so nothing here
  // has to be slow.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.abort())
  const answer = await send(picture('screen'))
  expect(answer).toMatchObject({ status: 200, msg: expect.stringContaining('too long') })
})

it('asks whoever comes while many wait to come later', async () => {
  // The queue holds eight, the one at work included, so two of ten are turned away. Sorting makes
  // the order of the answers irrelevant.
  const answers = await Promise.all(Array.from({ length: 10 }, () => send(cutOff())))
  expect(answers.map(({ code }) => code).toSorted()).toEqual([...Array(8).fill(415), 503, 503])
})
