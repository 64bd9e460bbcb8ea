import { shallowReactive } from 'vue'
import { readStoredJson, removeStored, writeStoredJson } from '@/services/keyValueStorage'
import { DEFAULT_BOARD_SKIN_BASE } from '@/services/skinRecord'
import { type FractionRect, isUnitRect } from '../fractionRect'
import type { BoardContentBox } from '../geometry'
import { idleMoment } from '../idleMoment'
import { type Picture, pictureSize, readPixels } from '../imagePixels'
import { detectOpaqueBox, fitThumbnailSize, widenBoxEdges } from './contentBox'
import { DEFAULT_SKIN_EXT } from './skinAssets'

/** Remembers for each board picture where its opaque part lies, across visits. */

const STORAGE_KEY = 'qvo.boardContent.v2'
const OLDER_STORAGE_KEY = 'qvo.boardContent.v1'
/** Nearly everybody begins with this picture, so nobody has to wait until it is looked at. */
const DEFAULT_BOARD = `${DEFAULT_BOARD_SKIN_BASE}board.${DEFAULT_SKIN_EXT}`
const DEFAULT_BOARD_CONTENT = { x0: 0, y0: 0, x1: 0.9914, y1: 1 }

const MAX_STORED = 200
const MAX_URL_LENGTH = 1024

/** A picture without an entry hasn't been looked at; null stands for one without a clear opaque part. */
const contentOf = shallowReactive(readStored())
const queued = new Set<string>()
let lastDetection: Promise<void> = Promise.resolve()

/** Undefined while the picture hasn't been looked at. Views that read this are told when it has. */
export function cachedBoardContent(
  url: string | null | undefined,
): BoardContentBox | null | undefined {
  return url ? contentOf.get(url) : undefined
}

/** Undefined when the picture's pixels can't be read; a later call may try again. */
export function detectBoardContent(
  url: string,
  picture: Picture,
): BoardContentBox | null | undefined {
  const known = contentOf.get(url)
  if (known !== undefined) return known

  const { width, height } = pictureSize(picture)
  if (width <= 1 || height <= 1) return undefined
  try {
    const pixels = readPixels(picture, fitThumbnailSize(width, height))
    const content = findContent(pixels.data, pixels.width, pixels.height)
    contentOf.set(url, content)
    if (isStorable(url)) store()
    return content
  } catch {
    return undefined
  }
}

/** Looks at the picture when the page has a moment, one picture at a time. */
export function queueBoardContentDetection(
  url: string | null | undefined,
  image: HTMLImageElement | null | undefined,
): void {
  if (!url || !image || contentOf.has(url) || queued.has(url)) return

  queued.add(url)
  lastDetection = detectAfter(lastDetection, url, image)
}

async function detectAfter(
  previous: Promise<void>,
  url: string,
  image: HTMLImageElement,
): Promise<void> {
  await previous
  await image.decode().catch(() => undefined)
  await idleMoment()
  detectBoardContent(url, image)
  queued.delete(url)
}

function findContent(
  pixels: Uint8ClampedArray,
  width: number,
  height: number,
): BoardContentBox | null {
  const box = detectOpaqueBox(pixels, width, height)
  if (!box) return null
  const edges = widenBoxEdges(pixels, width, height, box)
  return edges ? { ...box, edges } : box
}

/** Addresses of the page's own objects mean nothing on the next visit. */
function isStorable(url: string): boolean {
  return url.length > 0 && url.length <= MAX_URL_LENGTH && !/^(?:blob|data):/i.test(url)
}

function store(): void {
  const entries = [...contentOf].filter(([url]) => isStorable(url)).slice(-MAX_STORED)
  removeStored(OLDER_STORAGE_KEY)
  writeStoredJson(
    STORAGE_KEY,
    Object.fromEntries(entries.map(([url, content]) => [url, content ? packBox(content) : 0])),
  )
}

function readStored(): Map<string, BoardContentBox | null> {
  const content = new Map<string, BoardContentBox | null>([
    [DEFAULT_BOARD, { ...DEFAULT_BOARD_CONTENT, edges: DEFAULT_BOARD_CONTENT }],
  ])
  for (const [url, packed] of Object.entries(readStoredJson(STORAGE_KEY) ?? {})) {
    const box = packed === 0 ? null : unpackBox(packed)
    if (box !== undefined) content.set(url, box)
  }
  return content
}

function packBox(box: BoardContentBox): number[] {
  return [box, box.edges ?? box].flatMap(({ x0, y0, x1, y1 }) => [x0, y0, x1, y1])
}

function unpackBox(packed: unknown): BoardContentBox | undefined {
  if (!Array.isArray(packed) || packed.length !== 8) return undefined
  const box = rectOf(packed.slice(0, 4))
  const edges = rectOf(packed.slice(4))
  if (!box) return undefined
  return edges ? { ...box, edges } : box
}

function rectOf([x0, y0, x1, y1]: unknown[]): FractionRect | undefined {
  const rect: unknown = { x0, y0, x1, y1 }
  return isUnitRect(rect) ? rect : undefined
}
