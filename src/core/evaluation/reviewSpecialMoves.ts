/*
 * Gathers two kinds of evidence one after the other: sacrifices first, then, on request, how
 * obvious a move was. Each has its own try, so an error is logged as a warning and leaves null for
 * its half. The promise therefore resolves even when a search throws.
 */
import { collectGreatEvidence } from './greatEvidence'
import type { BrilliantEvidence, GreatEvidence } from './nodeAnalysis'
import { collectSacrificeEvidence } from './sacrificeEvidence'
import type { ClearHash, EvidenceMap, EvidenceOptions } from './specialEvidence'

export interface SpecialFindings {
  brilliant: EvidenceMap<BrilliantEvidence> | null
  great: EvidenceMap<GreatEvidence> | null
}

/** Searches for what makes the played moves special. A half that fails leaves the other whole. */
export async function reviewSpecialMoves({
  checkObviousness = false,
  clearHash = () => false,
  ...options
}: EvidenceOptions & {
  checkObviousness?: boolean
  clearHash?: ClearHash
}): Promise<SpecialFindings> {
  const findings: SpecialFindings = { brilliant: null, great: null }
  try {
    findings.brilliant = await collectSacrificeEvidence(options)
  } catch (error) {
    console.warn('special move review: sacrifice evidence failed', error)
  }
  // Asked again here, since the cancellation may have come during the wait above.
  if (!checkObviousness || options.cancelled?.()) return findings
  try {
    findings.great = await collectGreatEvidence({ ...options, clearHash })
  } catch (error) {
    console.warn('special move review: obviousness evidence failed', error)
  }
  return findings
}
