/*
 * Drives the candidate search with a fake engine that records its requests, so the tests can check
 * both which moves come back and how many searches that took. Most cases pin one way for the loop
 * to end. The last test checks only how raw rows are filtered and ordered.
 */
import { describe, expect, it, vi } from 'vitest'
import {
  analyzeCandidates,
  type CandidateSearchOptions,
  type SearchRequest,
} from './candidateSearch'
import { normalizeCandidateRows } from './engineMoves'

const FEN = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'

/** An engine that knows a score for every move and answers with the best of those asked for. */
function engineWith(scores: Record<string, number>) {
  const requests: SearchRequest[] = []
  const search = ({ ...request }: SearchRequest) => {
    requests.push(request)
    // A first request carries null and so ranks every scored move; later ones name just the moves
    // still unseen.
    const moves = request.searchMoves ?? Object.keys(scores)
    const [best] = moves.toSorted((a, b) => scores[b] - scores[a])
    return best ? [{ move: best, score: { cp: scores[best] }, depth: request.depth }] : []
  }
  // These names match the options of analyzeCandidates, so the whole object can be spread into its
  // call.
  return { requests, search, legalMoves: Object.keys(scores) }
}

async function analyze(
  scores: Record<string, number>,
  options: Partial<CandidateSearchOptions> = {},
) {
  const engine = engineWith(scores)
  // The test's options come last and so replace the engine's search or legal moves. With a
  // replaced search, the returned requests stay empty.
  const rows = await analyzeCandidates({ fen: FEN, ...engine, ...options })
  return {
    found: rows.map(({ move, accepted }) => (accepted ? move : `!${move}`)),
    requests: engine.requests,
    rows,
  }
}

describe('a search for candidates', () => {
  it('ends when there are enough', async () => {
    const { found, requests } = await analyze({ a: 9, b: 8, c: 7, d: 6, e: 5, f: 4 })
    expect(found).toEqual(['a', 'b', 'c', 'd', 'e'])
    expect(requests[0]).toEqual({
      fen: FEN,
      depth: 16,
      movetime: 2000,
      nodes: 0,
      multiPv: 1,
      searchMoves: null,
    })
    // The fifth search leaves out the four moves already found; f is never reached because five
    // candidates are enough.
    expect(requests[4].searchMoves).toEqual(['e', 'f'])
  })

  it('ends with the first candidate that falls behind', async () => {
    const { found, requests } = await analyze({ a: 0, b: -60, c: -70 })
    // The rejected b stays in the list, but c is never searched for.
    expect(found).toEqual(['a', '!b'])
    expect(requests).toHaveLength(2)
  })

  it('ends when every move is known', async () => {
    const { requests } = await analyze({ a: 0 })
    expect(requests).toHaveLength(1)
  })

  it('finds the best move alone where the legal moves are not known', async () => {
    const { found } = await analyze({ a: 0, b: 0 }, { legalMoves: [] })
    expect(found).toEqual(['a'])
  })

  it('spares the search for a move that is known to be best', async () => {
    // The fourth wdl number is there to be cut off: the expected row keeps three. Its 55 percent
    // equals 500 wins plus half of 100 draws, per thousand.
    const known = { move: 'b', score: { cp: 20 }, wdl: [500, 100, 400, 7], depth: 22 }
    const { requests, rows } = await analyze({ a: 30, b: 20 }, { known })
    expect(requests.map(({ searchMoves }) => searchMoves)).toEqual([['a']])
    // Although b was judged first, the final sort puts a ahead of it by score.
    expect(rows).toEqual([
      {
        move: 'a',
        score: { cp: 30 },
        depth: 16,
        winPercent: expect.closeTo(54.3, 1),
        accepted: true,
      },
      {
        move: 'b',
        score: { cp: 20 },
        depth: 22,
        winPercent: 55,
        accepted: true,
        wdl: [500, 100, 400],
      },
    ])
  })

  it('ends when the engine names a move again', async () => {
    // The second search is asked for b alone yet answers a. Stopping on a known move keeps such an
    // engine from looping forever.
    const search = vi.fn(() => [{ move: 'a', score: { cp: 1 } }])
    const { found } = await analyze({ a: 1, b: 1 }, { search })
    expect(found).toEqual(['a'])
    expect(search).toHaveBeenCalledTimes(2)
  })

  it('needs a limit', async () => {
    // Both must be 0, since a limit left out takes its default; nodes already defaults to 0.
    await expect(analyze({ a: 1 }, { depth: 0, movetime: 0 })).rejects.toThrow(
      'Analysis requires a limit',
    )
  })
})

it('sorts candidates from the fastest mate to the fastest defeat', () => {
  const scores = [
    { mate: -1 },
    { cp: -50 },
    { mate: 5 },
    { mate: -5 },
    { cp: 900 },
    { mate: 1 },
    {},
  ]
  const rows = scores.map((score, index) => ({ move: String(index), score }))
  // The row without a score, the null and the "(none)" row all drop out, leaving six of nine.
  const sorted = normalizeCandidateRows([...rows, null, { move: '(none)', score: { cp: 1 } }])
  expect(sorted.map(({ move }) => move)).toEqual(['5', '2', '4', '1', '3', '0'])
})
