/*
 * Hands out the networks' numbers from one block of bytes, front to back. The methods share one
 * position that moves on with each read, so layers must be asked for in the stored order and with
 * the stored sizes: one wrong size shifts all that follows.
 */
import { readFileSync } from 'node:fs'
import { type Convolution, type Linear, linear, type Matrix } from './convolve'
import type { Norm } from './layers'

/** The weights in the order in which the networks take them: see recognition/export.py. */
export class Weights {
  private readonly bytes: DataView
  private at = 0

  constructor(bytes: Uint8Array) {
    this.bytes = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  }

  static ofFile(): Weights {
    return new Weights(readFileSync(new URL('network.bin', import.meta.url)))
  }

  convolution(
    channels: number,
    outputs: number,
    size: number,
    stride = 1,
    spread = 1,
  ): Convolution {
    return { ...this.product(channels * size * size, outputs, channels), size, stride, spread }
  }

  linear(inputs: number, outputs: number): Linear {
    return this.product(inputs, outputs, inputs)
  }

  private product(inputs: number, outputs: number, channels: number): Linear {
    // The bias lies before the matrix, so it must be read first.
    const bias = this.numbers(outputs)
    return linear(this.matrix(outputs, inputs), bias, channels)
  }

  norm(length: number): Norm {
    return { scale: this.numbers(length), shift: this.numbers(length) }
  }

  numbers(amount: number): Float32Array {
    const numbers = new Float32Array(amount)
    // Little-endian, and through a DataView because a matrix of single bytes can leave `at` off a
    // multiple of four.
    for (let i = 0; i < amount; i++, this.at += 4) numbers[i] = this.bytes.getFloat32(this.at, true)
    return numbers
  }

  /** Each row has a scale, and one byte for each value. */
  private matrix(rows: number, columns: number): Matrix {
    const scales = this.numbers(rows)
    const { buffer, byteOffset } = this.bytes
    // A view, not a copy. The bytes may begin inside a larger buffer, hence byteOffset.
    const values = new Int8Array(buffer, byteOffset + this.at, rows * columns)
    this.at += values.length
    return { values, scales }
  }
}
