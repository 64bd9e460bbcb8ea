/*
 * Pins the conversion of engine scores to win percentages: exact values first, then the material
 * model and the caps used in comparisons.
 */
import { describe, expect, it } from 'vitest'
import { ScoreType, type EngineScore } from './score'
import {
  capWinPercent,
  countMaterial,
  materialWdl,
  scoreToWinPercent,
  winPercentDifference,
  type WinPercentOptions,
} from './winPercent'

const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'

describe('a win percentage', () => {
  // Shares beat the score: 600 wins and 300 draws in 1000 give 75. Shares that add up to 0 are
  // passed over, and a raw score without material gives nothing.
  it.each<[EngineScore | null, number[] | null, WinPercentOptions, number | null]>([
    [{ cp: 100 }, null, {}, 64.00649998028851],
    [{ cp: 300 }, [600, 300, 100], {}, 75],
    [{ cp: 0 }, [0, 0, 0], {}, 50],
    [{ mate: 12 }, null, {}, 100],
    [{ mate: 0 }, null, {}, 0],
    [{ mate: -12 }, null, {}, 0],
    [null, [0, 1000, 0], {}, 50],
    [null, null, {}, null],
    [{ cp: 50 }, null, { scoreType: ScoreType.RAW }, null],
  ])('of %j with shares %j and %j is %d', (score, wdl, options, expected) => {
    expect(scoreToWinPercent(score, wdl, options)).toBe(expected)
  })

  it('makes more of the same score the less material is left', () => {
    const raw = (cp: number, material: number) =>
      scoreToWinPercent({ cp }, null, { scoreType: ScoreType.RAW, material })
    const pawns = scoreToWinPercent({ cp: 100 }, null, { scoreType: ScoreType.PAWN, material: 60 })
    expect(pawns).toBe(raw(144, 60))
    expect(raw(0, 60)).toBeCloseTo(50, 10)
    // Material is held between 17 and 110, so 5 acts like 17.
    expect(materialWdl(150, 5)).toEqual(materialWdl(150, 17))
    expect(materialWdl(150, 500)).toEqual(materialWdl(150, 110))
    expect(countMaterial(START)).toBe(110)
    // At material 65 the model's midpoint is the plain sum of its coefficients, 438.7515, where
    // the win share is one half.
    expect(materialWdl(438.7515, 65).win).toBeCloseTo(0.5, 10)
  })

  it('is compared within the caps', () => {
    expect([capWinPercent(100), capWinPercent(0)]).toEqual([97.54966324496641, 2.4503367550335895])
    // Both rows end at the upper cap of about 97.55, so the mate leads by nothing.
    const lead = winPercentDifference({ score: { mate: 3 } }, { score: { cp: 2000 } })
    expect(lead).toBe(0)
    expect(winPercentDifference({ score: { cp: 3 } }, null)).toBeNull()
  })
})
