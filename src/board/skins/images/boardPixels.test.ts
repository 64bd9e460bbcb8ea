/*
 * Checks that edge pixels count by their alpha: clear corners don't darken the wood, and a wholly
 * clear picture has no colour.
 */
import { expect, test } from 'vitest'
import { edgeColour } from './boardPixels'

test('takes the colour of the edges from what can be seen of them', () => {
  const [wood, nothing] = [
    [200, 150, 100, 255],
    [0, 0, 0, 0],
  ]
  const row = [nothing, wood, wood, nothing].flat()
  const picture = { data: new Uint8ClampedArray([row, row, row].flat()), width: 4, height: 3 }
  expect(edgeColour(picture)).toBe('rgb(200, 150, 100)')
  expect(edgeColour({ ...picture, data: new Uint8ClampedArray(48) })).toBe('transparent')
})
