import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import decode, { init } from '@jsquash/jpeg/decode.js'
import type { Picture } from './picture'

/** The decoder answers with what only browsers have. */
class UnpackedImage {
  readonly colorSpace = 'srgb'

  constructor(
    readonly data: Uint8ClampedArray<ArrayBuffer>,
    readonly width: number,
    readonly height: number,
  ) {}
}

/** Turns a photo upright. Fails when the bytes are no whole JPEG. */
export async function unpackJpeg(bytes: Uint8Array): Promise<Picture> {
  Object.assign(globalThis, { ImageData: UnpackedImage })
  const decoder = createRequire(import.meta.url).resolve('@jsquash/jpeg/codec/dec/mozjpeg_dec.wasm')
  // What is wrong with somebody's picture isn't for the server's log.
  await init({ wasmBinary: readFileSync(decoder), printErr: () => {} })
  const { data, width, height } = await decode(new Uint8Array(bytes).buffer, {
    preserveOrientation: true,
  })
  return { width, height, values: data, step: 4, unit: 1 }
}
