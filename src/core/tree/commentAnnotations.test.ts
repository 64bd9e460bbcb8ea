/*
 * Checks that scores and candidate moves are taken out of a comment and that the remaining text
 * closes up properly. Each parser returns the remaining text along with what it found, or null for
 * the find.
 */
import { describe, expect, it } from 'vitest'
import { parseMovesAnnotation, parseScoreAnnotation } from './commentAnnotations'

describe('scores in comments', () => {
  // With both forms present, the prefix is cut first and "[%eval]" then replaces its score and
  // depth, so depth 18 becomes 0. Text without white space around the span is joined directly.
  it.each([
    ['#3,45,18# Good move', 'Good move', { depth: 18, score: { cp: 45 } }],
    ['Sharp [%eval -1.25,20] line', 'Sharp line', { depth: 20, score: { cp: -125 } }],
    ['[%EVAL #-4]', '', { depth: 0, score: { mate: -4 } }],
    ['#3,45,18#[%eval .5] both', 'both', { depth: 0, score: { cp: 50 } }],
    ['note\n[%eval 0.3]', 'note', { depth: 0, score: { cp: 30 } }],
    ['first\n[%eval 0.3] second', 'first\nsecond', { depth: 0, score: { cp: 30 } }],
    ['兵[%eval 0.3]卒', '兵卒', { depth: 0, score: { cp: 30 } }],
    ['a plan, #1,2,3# later', 'a plan, #1,2,3# later', null],
    [undefined, '', null],
  ])('are read from %j', (text, comment, scoreInfo) => {
    expect(parseScoreAnnotation(text)).toEqual({ comment, scoreInfo })
  })
})

describe('candidate moves in comments', () => {
  it('are read entry by entry', () => {
    // "x" is no number, so its move stays without a score. ":12" has no move and "a0a1" no colon;
    // both are dropped.
    const text = 'Ideas [%moves h2e2:30,b0c2:#5, c3c4:x ,:12,a0a1]'
    expect(parseMovesAnnotation(text)).toEqual({
      comment: 'Ideas',
      engineMoves: [
        { move: 'h2e2', score: { cp: 30 } },
        { move: 'b0c2', score: { mate: 5 } },
        { move: 'c3c4', score: null },
      ],
    })
  })

  it('begin behind the last bracket that opens', () => {
    expect(parseMovesAnnotation('[%moves a [%moves h2e2:30]')).toEqual({
      comment: '[%moves a',
      engineMoves: [{ move: 'h2e2', score: { cp: 30 } }],
    })
  })

  it('leave no empty list behind', () => {
    expect(parseMovesAnnotation('[%moves none]')).toEqual({ comment: '', engineMoves: null })
  })
})
