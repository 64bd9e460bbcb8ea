/**
 * Measures how often the coach is right. The engine plays against itself with slips mixed in; the moves
 * that the coach speaks about are analysed, and each sentence is held against the board by a deeper
 * search. Every sentence is printed with its position, to be read.
 *   npm run bench -- coach         ten sentences of each kind; sacrifices are rare, and take a while
 *   SENTENCES=1 SEED=7 npm run bench -- coach
 */
import { type CoachMessage, coachMessage } from '@/analysis/review/coachMessage'
import { SearchLines } from '@/analysis/search/searchLines'
import { getLocalMoveName } from '@/core/board/moveNames'
import { analyzeCandidates, type SearchRequest } from '@/core/evaluation/candidateSearch'
import { classifyMoveTree } from '@/core/evaluation/classifyMoveTree'
import { type EngineMove, minCandidateDepth } from '@/core/evaluation/engineMoves'
import { listLegalMoves } from '@/core/evaluation/legalMoves'
import type { SpecialReview } from '@/core/evaluation/nodeAnalysis'
import { exchangeLoss, fenPieceMap, materialBalance } from '@/core/evaluation/pieceExchange'
import { reviewSpecialMoves } from '@/core/evaluation/reviewSpecialMoves'
import { findSacrifice } from '@/core/evaluation/sacrificeEvidence'
import { terminalScoreInfo } from '@/core/evaluation/score'
import { mergeSpecialEvidence, replayLine } from '@/core/evaluation/specialEvidence'
import { storeThoroughCandidates } from '@/core/evaluation/thoroughResult'
import { capWinPercent, scoreToWinPercent } from '@/core/evaluation/winPercent'
import { Xiangqi } from '@/core/game/xiangqi'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { parseUciInfo } from '@/engine/output/uciInfo'
import { moveReview } from '@/locales/messages/gui/moveReview'
import { BUILDS, openEngine } from '../wasm-engine/nodeEngine.mjs'

const SENTENCES = Number(process.env.SENTENCES ?? 10)
const LONGEST_GAME = 120
/** Of a hundred moves. A slip is often answered by another one, so that chances are missed. */
const SLIPS = 10
/**
 * Applies when the move before lost 10 or more: two of five answers are then random moves instead
 * of one in ten.
 */
const SLIPS_AFTER_SLIP = 40
/** What a glance at a position sees, what the analysis finds, and what checks it. */
const GLANCE = 9
const DEPTH = 15
const CHECK = 18
/**
 * Shared by the analysis and the search for an answer. The checking search passes only a depth, so
 * it gets the default time of find.
 */
const LIMITS = { depth: DEPTH, movetime: 1500 }
/** Win percentages that a deeper look may add or take away. */
const TOLERANCE = 5

/** Repeatable, so that a game can be looked at again. */
let seed = Number(process.env.SEED ?? 1)
/**
 * A linear congruential generator. Math.imul keeps the low 32 bits and the shift makes them
 * unsigned, so the quotient stays below 1 and the result lies between 0 and limit - 1. All draws
 * share the seed: one more draw anywhere changes everything after it.
 */
function random(limit: number): number {
  seed = (Math.imul(seed, 1_103_515_245) + 12_345) >>> 0
  return Math.floor((seed / 2 ** 32) * limit)
}

/**
 * One engine answers every search, so each search has to be awaited before the next one starts.
 * Options and hash carry over between them.
 */
const { engine, search } = await openEngine(`${BUILDS}single_simd`)

/**
 * The search that the analysis functions call back. MultiPV is set every time because the engine
 * keeps the value of the search before. The searchmoves part goes last, since the words after it
 * are read as moves.
 */
async function find({ fen, depth, movetime = 1500, multiPv, searchMoves }: SearchRequest) {
  engine.sendCommand(`setoption name MultiPV value ${multiPv}`)
  const only = searchMoves ? ` searchmoves ${searchMoves.join(' ')}` : ''
  const output: string[] = await search(
    `fen ${fen}`,
    `go depth ${depth} movetime ${movetime}${only}`,
  )
  const lines = new SearchLines()
  for (const line of output) if (line.includes(' pv ')) lines.add(parseUciInfo(line))
  return lines.rows()
}

function clearHash(): boolean {
  engine.sendCommand('setoption name Clear Hash')
  return true
}

/**
 * For the side to move. A missing row counts as 0, so a position with a single legal move seems to
 * have a second choice that loses everything.
 */
const winOf = (row: EngineMove | undefined) =>
  capWinPercent(scoreToWinPercent(row?.score, row?.wdl)) ?? 0

interface Move {
  fen: string
  move: string
  /** Win percentages, at a glance. */
  loss: number
  /** What the analysis may find in it. */
  promise?: SpecialReview['kind']
}

/**
 * Plays a random slip, a sacrifice that costs little, or the best move, in that order of
 * preference. Answers null when the search finds no move, which ends the game.
 */
async function chooseMove(fen: string, before: Move | undefined): Promise<Move | null> {
  const legalMoves = listLegalMoves(fen)
  const rows = await find({ fen, depth: GLANCE, multiPv: 6 })
  const best = winOf(rows[0])
  if (!rows[0]) return null
  const isAnswerToSlip = (before?.loss ?? 0) >= 10
  if (random(100) < (isAnswerToSlip ? SLIPS_AFTER_SLIP : SLIPS)) {
    const move = legalMoves[random(legalMoves.length)]
    // The slip is searched alone to the same depth, so that both percentages compare: 62 for the
    // best move and 48 for the slip make a loss of 14. If it answers another slip, it may be a
    // missed chance.
    const [row] = await find({ fen, depth: GLANCE, multiPv: 1, searchMoves: [move] })
    const loss = best - winOf(row)
    return { fen, move, loss, promise: isAnswerToSlip && loss >= 10 ? 'miss' : undefined }
  }
  // The first sacrifice within 3 percent of the best move is played, even when it isn't the best.
  const gift = rows.find((row) => best - winOf(row) <= 3 && findSacrifice(fen, row.move))
  if (gift) return { fen, move: gift.move, loss: 0, promise: 'brilliant' }
  // With 55 for the best move and 41 for the second, the gap of 14 promises an only move.
  const isOnlyMove = best - winOf(rows[1]) >= 10
  return { fen, move: rows[0].move, loss: 0, promise: isOnlyMove ? 'great' : undefined }
}

/** The move with the one before it and, most times, an answer: taking what is offered, or the best one. */
async function analyse(before: Move, { fen, move }: Move): Promise<MoveTreeNode> {
  // Replayed in a game of its own, so that the answer tried here never enters the game being
  // played. `position` is the node before the judged move, `node` the one after it.
  const game = new Xiangqi(before.fen)
  game.makeMoveByString(before.move)
  const position = game.moveTree
  game.makeMoveByString(move)
  const node = game.moveTree
  const captures = findSacrifice(fen, move)?.replies ?? []
  const answers = [
    captures[0],
    (await find({ fen: game.getFen(), ...LIMITS, multiPv: 1 }))[0]?.move,
  ]
  // Draws 0, 1 or 2: the first capture of the offered piece, if there is one, the best move, or
  // nothing, since 2 lies past the end.
  const answer = answers[random(3)]
  if (answer) game.makeMoveByString(answer)

  // Every node needs its score before the tree is classified. Only the position where the judged
  // move was chosen gets five candidates, and with them the search for special moves.
  for (const at of [position.parent, position, node, ...node.next]) {
    if (at) await scorePosition(at, at === position ? 5 : 1)
  }
  classifyMoveTree(position.getRoot())
  return node
}

async function scorePosition(node: MoveTreeNode, maxMoves: number): Promise<void> {
  const fen = node.getFen() ?? ''
  const legalMoves = listLegalMoves(fen)
  // Without legal moves the game is over: the score is set directly, and there is nothing to
  // search.
  node.scoreInfo = legalMoves.length > 0 ? null : terminalScoreInfo()
  if (node.scoreInfo) return
  const moves = await analyzeCandidates({ fen, legalMoves, ...LIMITS, maxMoves, search: find })
  storeThoroughCandidates(node, moves, minCandidateDepth(moves) ?? 0)
  if (maxMoves === 1) return
  const playedMoves = node.next.map((child) => child.move)
  const special = { fen, moves, playedMoves, search: find, ...LIMITS }
  const found = await reviewSpecialMoves({ ...special, checkObviousness: true, clearHash })
  mergeSpecialEvidence(node, fen, 'brilliant', found.brilliant)
  mergeSpecialEvidence(node, fen, 'great', found.great)
}

/** What a sentence says that isn't so. */
async function findDoubts(node: MoveTreeNode, { key, args }: CoachMessage): Promise<string[]> {
  const { specialReview: review, parent, next } = node
  const before = parent?.getFen() ?? ''
  const after = node.getFen() ?? ''
  // The percentage belongs to the side to move in that position. After the judged move that is the
  // opponent, hence the 100 minus further down.
  const bestFor = async (fen: string, searchMoves: string[] | null) =>
    winOf((await find({ fen, depth: CHECK, multiPv: 1, searchMoves }))[0])

  if (review?.kind === 'great') {
    // The move against the best of all the others. The sentence coach_only_1 claims a gap of 10
    // and passes from 5; the rest claim 20 and pass from 15.
    const others = listLegalMoves(before).filter((move) => move !== node.move)
    const loss = (await bestFor(before, [node.move])) - (await bestFor(before, others))
    const least = key === 'coach_only_1' ? 10 : 20
    return loss < least - TOLERANCE ? [`another move loses only ${loss.toFixed(1)} %`] : []
  }
  if (review?.kind === 'miss') {
    const loss = (await bestFor(before, null)) - (await bestFor(before, [node.move]))
    return loss < 10 - TOLERANCE ? [`the chance was worth only ${loss.toFixed(1)} %`] : []
  }
  if (review?.kind !== 'brilliant') return ['there is nothing to say']

  const { reply, line, acceptedWin } = review
  // A move is two squares of two characters, so h2e2 captures on e2.
  const square = reply.slice(2)
  const doubts: string[] = []
  const isRed = before.split(' ')[1] === 'w'
  const offered = fenPieceMap(after).get(square) ?? ''
  // Read from the board before the move, where the captured piece still stands on the target
  // square.
  const taken = fenPieceMap(before).get(node.move.slice(2))?.toLowerCase()
  if (offered !== (isRed ? args.piece?.toUpperCase() : args.piece)) doubts.push('no such piece')
  if (args.taken && args.taken !== taken) doubts.push(`what was taken is "${taken}"`)
  if (exchangeLoss(after, square) < 3) doubts.push('nothing is lost')
  if (key.includes('declined')) {
    // The mover's chances after the answer that was played. If they are 80 where acceptance would
    // have left 70, the opponent did better to take.
    const declined = 100 - (await bestFor(after, [next[0].move]))
    if (next[0].move.endsWith(square)) doubts.push('the piece was taken')
    if (declined > acceptedWin + TOLERANCE) doubts.push(`taking it was better: ${acceptedWin} %`)
  }
  const accepted = 100 - (await bestFor(after, [reply]))
  // Mate claims 97, an advantage or a declined offer 75, the rest 45; with the tolerance they pass
  // from 92, 70 and 40.
  const least = /Mate/.test(key) ? 97 : /advantage|declined/.test(key) ? 75 : 45
  if (accepted < least - TOLERANCE) doubts.push(`taking it leaves only ${accepted.toFixed(1)} %`)
  if (key.includes('regain')) {
    const { position: end } = replayLine(after, line)
    const side = isRed ? 'w' : 'b'
    // The line may stop in the middle of an exchange. What the last moved piece would lose counts
    // for the mover if the mover is to play, and against him otherwise. Starting level, ending 4
    // points down with 4 hanging and the move in hand leaves nothing missing.
    const hanging = exchangeLoss(end, line.at(-1)?.slice(2) ?? '')
    const toMove = end.split(' ')[1]
    const balance = materialBalance(end, side) + (toMove === side ? hanging : -hanging)
    const missing = materialBalance(before, side) - balance
    if (missing > 0) doubts.push(`${missing} points never come back`)
  }
  return doubts
}

function describe(node: MoveTreeNode, { key, tradeKey, args }: CoachMessage): string {
  const fen = node.parent?.getFen() ?? ''
  const pieces = fenPieceMap(fen)
  // From rank 9 down to rank 0, so red stands at the bottom.
  const ranks = Array.from({ length: 10 }, (_, row) =>
    Array.from('abcdefghi', (file) => pieces.get(`${file}${9 - row}`) ?? '·').join(' '),
  )
  const wins = node.parent?.engineMoves?.map((row) => `${row.move} ${winOf(row).toFixed(0)}`)
  const texts: Record<string, string[] | readonly string[]> = moveReview.moveReview
  const values: Record<string, string | number | undefined> = { ...args }
  // Fills the placeholders of one text in one language. A string argument is a piece letter and is
  // looked up as a piece name in the same language; a number is printed as it is. Without a name
  // the sentence is empty.
  const say = (name: string | null, language: number) =>
    (name ? texts[name][language] : '').replace(/\{(\w+)\}/g, (_, argument) => {
      const value = values[argument]
      return typeof value === 'string' ? texts[`coachPiece_${value}`][language] : String(value)
    })
  const sentences = [0, 1, 2, 3].map((at) => `  ${say(key, at)} ${say(tradeKey, at)}`)
  return [
    fen,
    ...ranks,
    `${node.move} ${getLocalMoveName(fen, node.move, 'en-US')}, then ${node.next[0]?.move ?? 'nothing'} (${wins?.join(', ')})`,
    JSON.stringify(node.specialReview),
    ...sentences,
  ].join('\n')
}

const counts = { brilliant: 0, great: 0, miss: 0 }
let doubtful = 0
// Goes on with new games until each kind has enough sentences, so the rarest kind decides how long
// the run takes.
while (Object.values(counts).some((count) => count < SENTENCES)) {
  const game = new Xiangqi()
  let before: Move | undefined
  for (let ply = 0; ply < LONGEST_GAME; ply++) {
    const chosen = await chooseMove(game.getFen(), before)
    if (!chosen) break
    // The slow analysis runs only for a promising move of a kind still wanted. It needs the move
    // before as well, so the first move of a game is left out.
    if (before && chosen.promise && counts[chosen.promise] < SENTENCES) {
      const node = await analyse(before, chosen)
      const message = coachMessage(node)
      const kind = node.specialReview?.kind
      // The analysis may find another kind than the glance promised, so the count is checked again
      // for the kind found.
      if (message && kind && counts[kind] < SENTENCES) {
        const doubts = await findDoubts(node, message)
        counts[kind] += 1
        // Counts sentences, however many doubts one of them has.
        if (doubts.length > 0) doubtful += 1
        console.log(
          `\n${describe(node, message)}${doubts.map((doubt) => `\n  ?? ${doubt}`).join('')}`,
        )
      }
    }
    game.makeMoveByString(chosen.move)
    before = chosen
  }
}
const total = Object.values(counts).reduce((sum, count) => sum + count)
console.log(`\n${total} sentences, ${doubtful} of them doubtful`)
process.exit()
