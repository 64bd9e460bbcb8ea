import { readFileSync } from 'node:fs'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { TestServer } from '../../tests/support/testServer'

let server: TestServer

beforeAll(async () => {
  server = await TestServer.start()
})

afterAll(() => server.stop())

function send(bytes: Uint8Array, client = '192.0.2.7') {
  const body = new FormData()
  body.append('image', new Blob([new Uint8Array(bytes)], { type: 'image/jpeg' }), 'board.jpg')
  return server.ask('/board_recognition', { body, headers: { 'X-Forwarded-For': client } })
}

const picture = (name: string) => readFileSync(new URL(`testPictures/${name}.jpg`, import.meta.url))

const cutOff = () => picture('screen').subarray(0, 700)

it.each([
  [
    'screen',
    { perspective: 'w', fen: '3a2b2/r2ka2n1/Nc2b4/p1p3PPN/1c2R4/p8/2n1P4/3A1A3/9/R1B1KrB2 w' },
  ],
  ['photo', { perspective: 'b', fen: 'r1ba2bn1/3k2P2/9/2P5N/P8/2C1C4/6n1R/4K3p/2R1A4/N1B2AB2 w' }],
])('reads the position of a %s', async (name, position) => {
  expect(await send(picture(name))).toMatchObject({ status: 200, code: 200, data: position })
})

it('says so when a picture shows no board', async () => {
  expect(await send(picture('otherGame'))).toMatchObject({ status: 200, code: 400, data: null })
})

it.each([
  ['is no JPEG', () => Buffer.from('a text'), 415],
  ['is cut off', cutOff, 415],
  ['claims to be gigantic', () => withSize(picture('screen'), 60_000), 413],
])('refuses in words what %s', async (_, bytes, code) => {
  const answer = await send(bytes())
  expect(answer).toMatchObject({ status: 200, code, data: null })
  expect(answer.msg).not.toBe('')
})

function withSize(jpeg: Buffer, side: number): Buffer {
  const frame = jpeg.indexOf(Buffer.from([0xff, 0xc0]))
  const changed = Buffer.from(jpeg)
  changed.writeUInt16BE(side, frame + 5)
  changed.writeUInt16BE(side, frame + 7)
  return changed
}

it('asks whoever comes while many wait to come later', async () => {
  const answers = await Promise.all(Array.from({ length: 10 }, () => send(cutOff())))
  expect(answers.map(({ code }) => code).toSorted()).toEqual([...Array(8).fill(415), 503, 503])
})
