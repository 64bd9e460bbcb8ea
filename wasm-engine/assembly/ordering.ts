/**
 * Which move to try first. Alpha-beta lives on it: the hash move, then captures that win material,
 * then quiet moves by what they did elsewhere in the tree, then captures that lose some. Each stage is
 * generated only when the one before it didn't end the node.
 */
import { height, kind, pieceAt, stepAt, toOf } from './board'
import { addQuietChecks, givesCheck, lookAtKing } from './checks'
import { gainsAtLeast, priceOf } from './exchange'
import {
  CAPTURE_HISTORY,
  FOLLOW_HISTORY,
  FOLLOW_ROW,
  FRAMES,
  FRAME_SIZE,
  MAX_PLY,
  QUIET_HISTORY,
  home,
} from './memory'
import { addCaptures, addQuiets, isPossible, moveIn, moveListOf } from './moves'

/** What a ply of the search keeps for itself and for the plies below it. */
@unmanaged
export class Frame {
  /** What the network says of the position, and what the hash table makes of that. */
  evaluation: i32
  judged: i32
  /** The side to move stands better than before its last move. */
  improving: bool
  checked: bool
  /** After the captures, quiet moves that give check are tried, too. */
  withChecks: bool
  hashBound: i32
  hashDepth: i32
  hashScore: i32
  /** The stored score is a mate, which holds at any depth. */
  mate: bool
  /** The move to beat is a capture: quiet ones seldom are better. */
  hashCaptures: bool
  /** A move left out, while the search asks how good the others are. */
  excluded: i32
  /** Row of the follow-up history for the move made here. */
  played: u32
  killer: i32
  secondKiller: i32
  stage: i32
  hashMove: i32
  /** The hash move once more, if it can be made in this stage of the search. */
  first: i32
  quietsTried: i32
  capturesTried: i32
  next: usize
  end: usize
  lost: usize
  list: usize
}

// Behind the fields of a frame lie the moves that were tried in vain, 2 bytes each.
const TRIED_QUIETS: usize = 96
const MOST_QUIETS: i32 = 64
const TRIED_CAPTURES: usize = 224
const MOST_CAPTURES: i32 = 32

const HASH_MOVE: i32 = 0
const FIND_CAPTURES: i32 = 1
const CAPTURES: i32 = 2
const KILLER: i32 = 3
const SECOND_KILLER: i32 = 4
const FIND_QUIETS: i32 = 5
const QUIETS: i32 = 6
const LOSING_CAPTURES: i32 = 7
const DONE: i32 = 8
const ONLY_CAPTURES: i32 = 9
const CHECKS: i32 = 10

const MOST_HISTORY: i32 = 8192
/** With the history's three parts it still fits into the half of an entry that orders it. */
const CHECK_BONUS: i32 = 7000

/** Plies -2 and -1 exist too, so that the root can ask for the moves before it. */
export function frameAt(ply: i32): Frame {
  return changetype<Frame>(home + FRAMES + <usize>(ply + 2) * FRAME_SIZE)
}

/** Before the root nothing was played: its row of the history belongs to no piece. */
export function clearFrames(): void {
  for (let ply = -2; ply < MAX_PLY + 5; ply++) {
    const frame = frameAt(ply)
    frame.played = followRow(0, 0)
    frame.evaluation = 0
    frame.excluded = 0
    frame.killer = 0
    frame.secondKiller = 0
  }
}

function cell(piece: i32, to: i32): usize {
  return <usize>((piece * 96 + to) << 1)
}

export function followRow(piece: i32, to: i32): u32 {
  return <u32>FOLLOW_HISTORY + <u32>(piece * 96 + to) * <u32>FOLLOW_ROW
}

function captureCell(piece: i32, to: i32, captured: i32): usize {
  return home + CAPTURE_HISTORY + <usize>((((piece * 96 + to) << 3) + kind(captured)) << 1)
}

export function noteMove(frame: Frame, move: i32): void {
  frame.played = followRow(pieceAt(move >> 7), toOf(move))
}

export function quietHistory(move: i32, ply: i32): i32 {
  const piece = pieceAt(move >> 7)
  const at = cell(piece, toOf(move))
  return (
    <i32>load<i16>(home + QUIET_HISTORY + at) +
    <i32>load<i16>(home + <usize>frameAt(ply - 1).played + at) +
    <i32>load<i16>(home + <usize>frameAt(ply - 2).played + at)
  )
}

function reward(address: usize, bonus: i32): void {
  const value = <i32>load<i16>(address)
  store<i16>(address, <i16>(value + bonus - (value * abs(bonus)) / MOST_HISTORY))
}

export function rewardQuiet(move: i32, ply: i32, bonus: i32): void {
  const at = cell(pieceAt(move >> 7), toOf(move))
  reward(home + QUIET_HISTORY + at, bonus)
  reward(home + <usize>frameAt(ply - 1).played + at, bonus)
  reward(home + <usize>frameAt(ply - 2).played + at, bonus)
}

/** Rewards the quiet move that led to this position, whatever was played before it. */
export function rewardLast(bonus: i32): void {
  const step = stepAt(height)
  if (step.move == 0 || step.captured != 0) return
  reward(home + QUIET_HISTORY + cell(step.piece, toOf(step.move)), bonus)
}

function rewardCapture(move: i32, bonus: i32): void {
  const to = toOf(move)
  reward(captureCell(pieceAt(move >> 7), to, pieceAt(to)), bonus)
}

/** Room for moves that no list has, so that four entries can be compared at once. */
function endWithZeros(end: usize): void {
  store<u64>(end, 0)
  store<u32>(end, 0, 8)
}

function scoreCaptures(entry: usize, end: usize): void {
  for (; entry < end; entry += 4) {
    const move = moveIn(entry)
    const to = toOf(move)
    const piece = pieceAt(move >> 7)
    const captured = pieceAt(to)
    const learned = <i32>load<i16>(captureCell(piece, to, captured))
    const score = 32768 + priceOf(captured) * 24 + learned - (priceOf(piece) >> 2)
    store<u16>(entry, <u16>score, 2)
  }
}

function scoreQuiets(entry: usize, end: usize, ply: i32): void {
  lookAtKing()
  for (; entry < end; entry += 4) {
    const move = moveIn(entry)
    const bonus = givesCheck(move) ? CHECK_BONUS : 0
    store<u16>(entry, <u16>(32768 + quietHistory(move, ply) + bonus), 2)
  }
}

/** Finds the best of some entries, in a list that ends in zeros. */
function findBest(first: usize, end: usize): usize {
  if (ASC_FEATURE_SIMD) {
    let best = v128.load(first)
    for (let at = first + 16; at < end; at += 16) best = i32x4.max_u(best, v128.load(at))
    best = i32x4.max_u(best, i32x4.shuffle(best, best, 2, 3, 0, 1))
    best = i32x4.max_u(best, i32x4.shuffle(best, best, 1, 0, 3, 2))
    let at = first
    while (true) {
      const found = i32x4.bitmask(i32x4.eq(v128.load(at), best))
      if (found != 0) return at + ((<usize>ctz(found)) << 2)
      at += 16
    }
  }
  let best = first
  for (let entry = first + 4; entry < end; entry += 4) {
    if (load<u32>(entry) > load<u32>(best)) best = entry
  }
  return best
}

/** Brings the best of the rest to the front and takes it. */
function takeBest(frame: Frame): i32 {
  const first = frame.next
  const best = findBest(first, frame.end)
  const top = load<u32>(best)
  store<u32>(best, load<u32>(first))
  store<u32>(first, top)
  frame.next = first + 4
  return <i32>(top & 0xffff)
}

export function openMoves(ply: i32, hashMove: i32, onlyCaptures: bool): void {
  const frame = frameAt(ply)
  const list = moveListOf(ply)
  const usable = hashMove != 0 && isPossible(hashMove)
  frame.first = usable && !(onlyCaptures && pieceAt(toOf(hashMove)) == 0) ? hashMove : 0
  frame.stage = HASH_MOVE
  frame.quietsTried = 0
  frame.capturesTried = 0
  frame.list = list
  frame.lost = list
  frame.end = onlyCaptures ? 0 : list
  frame.withChecks = false
}

/** Passes over the quiet moves that are left. */
export function skipQuiets(ply: i32): void {
  const frame = frameAt(ply)
  if (frame.stage <= QUIETS && frame.stage > CAPTURES) openLosing(frame)
}

function openLosing(frame: Frame): void {
  frame.stage = LOSING_CAPTURES
  frame.next = frame.list
}

function isKiller(frame: Frame, move: i32): bool {
  return move != 0 && move != frame.first && pieceAt(toOf(move)) == 0 && isPossible(move)
}

/** The next move to try, or 0 when there is none left. */
export function nextMove(ply: i32): i32 {
  const frame = frameAt(ply)
  while (true) {
    switch (frame.stage) {
      case HASH_MOVE:
        frame.stage = FIND_CAPTURES
        if (frame.first != 0) return frame.first
        break
      case FIND_CAPTURES: {
        const onlyCaptures = frame.end == 0
        frame.next = frame.list
        frame.end = addCaptures(frame.list)
        scoreCaptures(frame.next, frame.end)
        endWithZeros(frame.end)
        frame.stage = onlyCaptures ? ONLY_CAPTURES : CAPTURES
        break
      }
      case CAPTURES: {
        if (frame.next == frame.end) {
          frame.stage = KILLER
          break
        }
        const move = takeBest(frame)
        if (move == frame.first) break
        if (gainsAtLeast(move, 0)) return move
        // Those that lose material wait at the front of the list, in the room of moves already tried.
        store<u32>(frame.lost, <u32>move)
        frame.lost += 4
        break
      }
      case KILLER:
        frame.stage = SECOND_KILLER
        if (isKiller(frame, frame.killer)) return frame.killer
        break
      case SECOND_KILLER:
        frame.stage = FIND_QUIETS
        if (isKiller(frame, frame.secondKiller)) return frame.secondKiller
        break
      case FIND_QUIETS:
        frame.next = frame.end
        frame.end = addQuiets(frame.next)
        scoreQuiets(frame.next, frame.end, ply)
        endWithZeros(frame.end)
        frame.stage = QUIETS
        break
      case QUIETS: {
        if (frame.next == frame.end) {
          openLosing(frame)
          break
        }
        const move = takeBest(frame)
        if (move == frame.first || move == frame.killer || move == frame.secondKiller) break
        return move
      }
      case LOSING_CAPTURES: {
        if (frame.next == frame.lost) {
          frame.stage = DONE
          break
        }
        const move = moveIn(frame.next)
        frame.next += 4
        return move
      }
      case ONLY_CAPTURES: {
        if (frame.next == frame.end) {
          frame.stage = frame.withChecks ? CHECKS : DONE
          if (frame.withChecks) frame.end = addQuietChecks(frame.next)
          break
        }
        const move = takeBest(frame)
        if (move == frame.first) break
        return move
      }
      case CHECKS: {
        if (frame.next == frame.end) {
          frame.stage = DONE
          break
        }
        const move = moveIn(frame.next)
        frame.next += 4
        if (move == frame.first) break
        return move
      }
      default:
        return 0
    }
  }
}

/** Notes that a move didn't help, for the day when another one does. */
export function noteFailure(frame: Frame, move: i32): void {
  const address = changetype<usize>(frame)
  if (pieceAt(toOf(move)) == 0) {
    if (frame.quietsTried == MOST_QUIETS) return
    store<u16>(address + TRIED_QUIETS + <usize>(frame.quietsTried++ << 1), <u16>move)
  } else {
    if (frame.capturesTried == MOST_CAPTURES) return
    store<u16>(address + TRIED_CAPTURES + <usize>(frame.capturesTried++ << 1), <u16>move)
  }
}

/** Learns from a move that refuted the one before: it is praised, those tried in vain are blamed. */
export function learnFrom(best: i32, ply: i32, depth: i32): void {
  const frame = frameAt(ply)
  const address = changetype<usize>(frame)
  const bonus = min(160 * depth - 100, 1600)
  if (pieceAt(toOf(best)) == 0) {
    setKiller(frame, best)
    rewardQuiet(best, ply, bonus)
    for (let i = 0; i < frame.quietsTried; i++) {
      rewardQuiet(load<u16>(address + TRIED_QUIETS + <usize>(i << 1)), ply, -bonus)
    }
  } else {
    rewardCapture(best, bonus)
  }
  for (let i = 0; i < frame.capturesTried; i++) {
    rewardCapture(load<u16>(address + TRIED_CAPTURES + <usize>(i << 1)), -bonus)
  }
}

/** Remembers a quiet move that refuted its parent, for the neighbours of this node. */
function setKiller(frame: Frame, move: i32): void {
  if (frame.killer == move) return
  frame.secondKiller = frame.killer
  frame.killer = move
}
