/** The package has no types of its own. These are the parts that are used. */
declare module 'gifenc' {
  interface FrameOptions {
    /** The first frame's is that of all. */
    palette?: readonly (readonly number[])[]
    /** Milliseconds. */
    delay?: number
    transparent?: boolean
    transparentIndex?: number
    /** What becomes of the frame before the next one; 1 leaves it. */
    dispose?: number
  }

  /** The colours that come nearest to those of the pixels, at most so many. */
  export function quantize(
    rgba: Uint8ClampedArray<ArrayBuffer>,
    count: number,
    /** Whether large areas count for less than their size. */
    options?: { useSqrt?: boolean },
  ): [red: number, green: number, blue: number][]

  export function GIFEncoder(): {
    writeFrame(index: Uint8Array, width: number, height: number, options?: FrameOptions): void
    finish(): void
    bytes(): Uint8Array<ArrayBuffer>
  }
}
