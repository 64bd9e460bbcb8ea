/** Thinks about a position: deeper and deeper, until a limit is reached or somebody says stop. */
import { adoptPosition, playMove, stepAt, toOf, pieceAt, unmakeMove, height } from './board'
import { drain } from './env'
import { lookForForcedMate } from './forcedMate'
import { openTable } from './hash'
import { elapsed, isLeading, isUnlimited, lead, limits, publishNodes } from './limits'
import { MAX_PLY, homeOf, moveInto } from './memory'
import { SURE_MATE } from './mate'
import {
  INFINITE,
  NO_EVALUATION,
  allowStop,
  beginIteration,
  beginSearch,
  deepest,
  nodes,
  stopped,
} from './node'
import { completeMate } from './mateLine'
import { evaluate, openNetwork } from './network'
import { clearFrames, frameAt, noteMove } from './ordering'
import { report, sayLost } from './report'
import {
  bringBackBest,
  collectRootMoves,
  keepRootLine,
  rootCount,
  rootLine,
  rootMove,
  setAsideBest,
  sortRootMoves,
} from './root'
import { PLY, reductionFor, search } from './search'
import { settings } from './settings'
import { askToStop, waitForHelpers, waitForStop } from './shared'
import {
  beginWeakened,
  candidatesWanted,
  considerWeakened,
  isWeakened,
  weakenedMove,
} from './skill'
import { beginLine, endLine, write, writeMove } from './text'

const DEEPEST: i32 = MAX_PLY - 20
/** After so long, news is shown before an iteration is complete. */
const PATIENCE: i64 = 3000
/** No judgement reaches it, only wins by mate or by the rules do. */
const DECIDED: i32 = 10000
/** The first lines are shown before anything that takes time. */
const FIRST_DEPTHS: i32 = 4

let bestMove: i32 = 0
let ponderMove: i32 = 0
/** The depth that was completed last, and whether a mere bound has been shown since. */
let completed: i32 = 0
let boundShown: bool = false

function noteBest(index: i32): void {
  bestMove = rootMove(index).move
  ponderMove = load<u16>(rootLine(index), 2)
}

/** Searches the root moves from `first` on; the ones before it are lines already found. */
function searchRoot(alpha: i32, beta: i32, depth: i32, first: i32): i32 {
  let best = -INFINITE
  const frame = frameAt(0)
  for (let i = first; i < rootCount; i++) {
    const root = rootMove(i)
    const move = root.move
    const quiet = pieceAt(toOf(move)) == 0
    noteMove(frame, move)
    playMove(move)
    const full = depth - 1 + i32(stepAt(height).checked && depth <= 10)
    let score = 0
    if (i > first) {
      const reduction =
        depth >= 3 && i > first + 2 && quiet ? reductionFor(depth, i - first) / PLY - 1 : 0
      const reduced = max(min(full - reduction, full), 1)
      score = -search(-alpha - 1, -alpha, reduced, 1, true)
      if (score > alpha && reduced < full) score = -search(-alpha - 1, -alpha, full, 1, true)
    }
    if (i == first || score > alpha) score = -search(-beta, -alpha, full, 1, false)
    unmakeMove()
    if (stopped) return best
    if (i > first && score <= alpha) {
      // Only its place among the others is known, and that doesn't change.
      root.score = -INFINITE
      continue
    }
    // A mate holds, even when this look at it misses it.
    const missed = root.previous >= SURE_MATE && score < root.previous
    if (missed) score = root.previous
    root.score = score
    root.bound = score >= beta ? 1 : score <= alpha ? -1 : 0
    root.deepest = deepest
    if (score > alpha && !missed) keepRootLine(i)
    if (score <= best) continue
    best = score
    if (score <= alpha) continue
    if (first == 0) noteBest(i)
    if (score >= beta || (score >= DECIDED && root.previous < DECIDED)) break
    alpha = score
  }
  return best
}

/** Finds one line, in a window around what the last iteration said of it. */
function findLine(first: i32, depth: i32): void {
  const expected = rootMove(first).previous
  const guided = depth >= 5 && abs(expected) < SURE_MATE
  let width = 14
  let alpha = guided ? expected - width : -INFINITE
  let beta = guided ? expected + width : INFINITE
  let reduced = depth
  while (true) {
    const score = searchRoot(alpha, beta, max(reduced, 1), first)
    if (stopped) return
    sortRootMoves(first, rootCount)
    // How fast the win is, the next depths will say.
    if (score >= DECIDED) rootMove(first).bound = 0
    if (score >= DECIDED || (score > alpha && score < beta)) return
    if (isLeading() && elapsed() > PATIENCE && settings.lines == 1) {
      report(first, depth)
      boundShown = true
      drain()
    }
    if (score <= alpha) {
      beta = (alpha + beta) / 2
      alpha = max(score - width, -INFINITE)
      reduced = depth
    } else {
      beta = min(score + width, INFINITE)
      if (score < SURE_MATE && reduced > depth - 3) reduced--
    }
    width += width / 2
    if (width > 600) {
      alpha = -INFINITE
      beta = INFINITE
    }
  }
}

function iterate(): void {
  const lines = min(candidatesWanted(settings.lines), rootCount)
  const shownLines = min(settings.lines, rootCount)
  const last = limits.depth > 0 ? min(limits.depth, DEEPEST) : DEEPEST
  for (let depth = 1; depth <= last; depth++) {
    for (let i = 0; i < rootCount; i++) rootMove(i).previous = rootMove(i).score
    for (let first = 0; first < lines; first++) {
      beginIteration()
      findLine(first, depth)
      if (stopped) return
      sortRootMoves(0, first + 1)
    }
    noteBest(0)
    completed = depth
    allowStop()
    publishNodes(nodes)
    if (!isLeading()) continue
    for (let line = 0; line < shownLines; line++) {
      completeMate(line)
      report(line, depth)
    }
    drain()
    setAsideBest()
    boundShown = false
    considerWeakened(depth)
    // A weak player doesn't see so far ahead.
    const looksFar = depth == FIRST_DEPTHS && !isWeakened()
    if (looksFar && rootMove(0).score < SURE_MATE) lookForForcedMate()
  }
}

function sayBest(): void {
  beginLine()
  write('bestmove ')
  const weakened = isWeakened() ? weakenedMove() : 0
  if (weakened != 0 && weakened != bestMove) {
    writeMove(weakened)
  } else {
    writeMove(bestMove)
    if (ponderMove != 0) {
      write(' ponder ')
      writeMove(ponderMove)
    }
  }
  endLine()
  drain()
}

/** Runs one thread's share of a search; the first thread speaks for all of them. */
export function think(thread: i32): void {
  moveInto(homeOf(thread))
  adoptPosition(homeOf(0))
  openTable()
  lead(thread == 1)
  beginSearch()
  clearFrames()
  openNetwork()
  frameAt(0).evaluation = stepAt(height).checked ? NO_EVALUATION : evaluate()
  collectRootMoves()
  bestMove = 0
  ponderMove = 0
  boundShown = false
  beginWeakened(<u64>limits.started)
  if (rootCount > 0) {
    noteBest(0)
    iterate()
    publishNodes(nodes)
  }
  if (thread != 1) return
  if (rootCount == 0) sayLost()
  else if (isUnlimited()) waitForStop()
  askToStop()
  waitForHelpers()
  // The last word on a move should be a true score, even if it is one of the depth before.
  if (boundShown && bringBackBest(bestMove)) report(0, completed)
  sayBest()
}
