/*
 * Plays the start of a short game and checks how long each position is shown, and that the last
 * frame is the current move.
 */
import { expect, it } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import { listGifFrames } from './renderGif'

const MOVES = ['h2e2', 'h9g7', 'h0g2', 'i9h9']

// NaN or 0 as a hold gives way to the interval, and an interval of 0 to two seconds.
it.each([
  [4, { interval: 0.5, startHold: 2, endHold: 3 }, [2000, 500, 500, 500, 3000]],
  [2, { interval: 0.5, startHold: Number.NaN, endHold: 0 }, [500, 500, 500]],
  [1, { interval: 0, startHold: 0, endHold: 0 }, [2000, 2000]],
  [0, { interval: 1, startHold: 2, endHold: 3 }, [3000]],
])('shows the positions of a game of %i moves for %j', (count, times, delays) => {
  const game = new Xiangqi()
  for (const move of MOVES.slice(0, count)) game.makeMoveByString(move)
  const frames = listGifFrames(game.moveTree.getRoot(), times)
  expect(frames.map(({ delay }) => delay)).toEqual(delays)
  expect(frames.at(-1)?.node).toBe(game.moveTree)
})
