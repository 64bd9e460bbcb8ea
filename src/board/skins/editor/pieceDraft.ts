/*
 * Reads and moves the place of piece pictures in a draft, where every move goes through the
 * normalized placement and makes a new draft.
 */
import { normalizePiecePlacement } from '../../geometry'
import { type PieceOffset, applyPlacementPatch, nudgeOffset } from '../piecePlacement'
import type { Steps } from './arrowKeySteps'
import { type SkinDraft, withMeta } from './skinDraft'

export const placementOf = ({ meta }: SkinDraft) => normalizePiecePlacement(meta.params)

export function withOffset(draft: SkinDraft, offset: PieceOffset): SkinDraft {
  return withMeta(draft, { params: applyPlacementPatch(draft.meta.params, offset) })
}

/** The same draft when the pictures can't be moved any further. */
export function nudged(draft: SkinDraft, [right, down]: Steps): SkinDraft {
  const before = placementOf(draft)
  const imageDx = nudgeOffset(before.imageDx, right)
  const imageDy = nudgeOffset(before.imageDy, down)
  const isSame = imageDx === before.imageDx && imageDy === before.imageDy
  // Handing back the same object means that assigning it to a ref triggers nothing, so a key press
  // at the limit is no change.
  return isSame ? draft : withOffset(draft, { imageDx, imageDy })
}
