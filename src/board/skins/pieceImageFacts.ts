import { readPixels } from '../imagePixels'
import { loadImage } from '../loadImage'
import { DISC_PICTURE_SIDE, type PieceDisc, detectPieceDisc } from '../pieceDisc'
import { shadowScore } from './pieceShadow'

interface PieceImageFacts {
  disc: PieceDisc | null
  shadowScore: number | null
}

const UNKNOWN: PieceImageFacts = { disc: null, shadowScore: null }

const factsOf = new Map<string, Promise<PieceImageFacts>>()

/** The round body in a piece's picture; null when it has none or can't be read. */
export async function pieceDiscOfUrl(url: string | null | undefined): Promise<PieceDisc | null> {
  return (await pieceImageFacts(url)).disc
}

/** How surely a piece's picture holds a shadow of its own. */
export async function bakedShadowScoreOfUrl(
  url: string | null | undefined,
): Promise<number | null> {
  return (await pieceImageFacts(url)).shadowScore
}

async function pieceImageFacts(url: string | null | undefined): Promise<PieceImageFacts> {
  if (!url || typeof document === 'undefined') return UNKNOWN
  const facts = factsOf.get(url) ?? readFacts(url).catch(() => forget(url))
  factsOf.set(url, facts)
  return facts
}

/** A picture that didn't load may do so next time. */
function forget(url: string): PieceImageFacts {
  factsOf.delete(url)
  return UNKNOWN
}

async function readFacts(url: string): Promise<PieceImageFacts> {
  const size = { width: DISC_PICTURE_SIDE, height: DISC_PICTURE_SIDE }
  const { data, width, height } = readPixels(await loadImage(url), size)
  const disc = detectPieceDisc(data, width, height)
  return { disc, shadowScore: disc && shadowScore(data, width, height, disc) }
}
