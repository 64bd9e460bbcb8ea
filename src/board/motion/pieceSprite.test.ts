/*
 * Steps a one-second move through disordered frames: 1/60 for the first, 0.1 for 1100, nothing for
 * the rest.
 */
import { expect, it } from 'vitest'
import { PieceSprite } from './pieceSprite'

it('travels by the time that has passed, also when a frame comes with an earlier one', () => {
  const sprite = new PieceSprite([0, 0], 1)
  sprite.setTarget([4, 0])
  for (const time of [1000, 1100, 1050, 1100]) sprite.update(1, time)
  expect(sprite.animationProgress).toBeCloseTo(0.1 + 1 / 60)
})
