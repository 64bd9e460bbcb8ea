/**
 * Writes how the common openings are played: npx tsx scripts/featured/makeOpenings.ts FILE. The file
 * holds the first moves of a game in each line, in coordinates.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { WXF2ECCO } from '@/core/kestrune/notation/ecco'
import { nodeList2moveList } from '@/core/kestrune/notation/moveLists'
import { turnMove } from '@/core/kestrune/position/mirror'

const output = new URL('../../server/featured/playedMoves.json', import.meta.url)

/** Where fewer games are left, their shares say nothing. */
const FEWEST_GAMES = 10
const MOST_HALF_MOVES = 20
const SMALLEST_SHARE = 10

const byCode = new Map<string, string[][]>()
for (const line of readFileSync(process.argv[2], 'utf8').trim().split('\n')) {
  const game = readGame(line)
  const code = codeOf(game)
  byCode.set(code, [...(byCode.get(code) ?? []), game])
}
const moves = [...byCode]
  .filter(([, games]) => games.length >= FEWEST_GAMES)
  .map(([code, games]) => [code, followMostPlayed(games)])
writeFileSync(output, `${JSON.stringify(Object.fromEntries(moves.toSorted()), null, 2)}\n`)

/** Red's first move counts as one of the right wing. */
function readGame(line: string): string[] {
  const game = line.split(' ')
  return game[0] < 'e' ? game.map(turnMove) : game
}

function codeOf(game: string[]): string {
  // Both central cannons on one side make an opening of its own, whatever follows.
  if (game[0] === 'h2e2' && game[1] === 'h7e7') return 'D00'
  return WXF2ECCO(nodeList2moveList(game, undefined, 'wxf').slice(1)).ecco
}

/** Items such as "h9g7:72,b9c7:28": the moves of a turn with their shares in percent, the first played on. */
function followMostPlayed(found: string[][]): string {
  const turns: string[] = []
  for (let rest = found; rest.length >= FEWEST_GAMES && turns.length < MOST_HALF_MOVES;) {
    const counts = new Map<string, number>()
    for (const game of rest) {
      const move = game[turns.length]
      counts.set(move, (counts.get(move) ?? 0) + 1)
    }
    const ranked = [...counts]
      .map(([move, count]) => ({ move, share: Math.round((100 * count) / rest.length) }))
      .toSorted((a, b) => b.share - a.share)
    const { move: chosen } = ranked[0]
    const shown = ranked.filter(({ move, share }) => move === chosen || share >= SMALLEST_SHARE)
    rest = rest.filter((game) => game[turns.length] === chosen)
    turns.push(shown.map(({ move, share }) => `${move}:${share}`).join(','))
  }
  return turns.join(' ')
}
