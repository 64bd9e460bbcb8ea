/** The moves of the position that is searched, each with its score and expected line. */
import { playMove, unmakeMove } from './board'
import { copyLine } from './line'
import { ROOT_MOVES, ROOT_MOVE_SIZE, SHARED, home } from './memory'
import { addCaptures, addQuiets, moveIn, moveListOf } from './moves'

@unmanaged
export class RootMove {
  move: i32
  score: i32
  /** What the last iteration made of it. */
  previous: i32
  /** 0 for a true score, else the side of the window it fell out of. */
  bound: i32
  deepest: i32
  depth: i32
}

const LINE: usize = 32
const CHOSEN_COUNT: usize = SHARED + 512
const CHOSEN: usize = SHARED + 516
const MOST_CHOSEN: i32 = 400

export let rootCount: i32 = 0

export function rootMove(index: i32): RootMove {
  return changetype<RootMove>(home + ROOT_MOVES + <usize>index * ROOT_MOVE_SIZE)
}

/** The expected line: moves of 2 bytes, ended by a zero. */
export function rootLine(index: i32): usize {
  return changetype<usize>(rootMove(index)) + LINE
}

export function clearChosen(): void {
  store<i32>(CHOSEN_COUNT, 0)
}

/** Restricts the search to the moves that were chosen, as far as they are legal. */
export function choose(move: i32): void {
  const count = load<i32>(CHOSEN_COUNT)
  if (count >= MOST_CHOSEN) return
  store<u16>(CHOSEN + <usize>(count << 1), <u16>move)
  store<i32>(CHOSEN_COUNT, count + 1)
}

function isChosen(move: i32): bool {
  for (let i = 0; i < load<i32>(CHOSEN_COUNT); i++) {
    if (load<u16>(CHOSEN + <usize>(i << 1)) == move) return true
  }
  return false
}

function collect(onlyChosen: bool): void {
  rootCount = 0
  const list = moveListOf(0)
  const end = addQuiets(addCaptures(list))
  for (let entry = list; entry < end; entry += 4) {
    const move = moveIn(entry)
    if ((onlyChosen && !isChosen(move)) || !playMove(move)) continue
    unmakeMove()
    const root = rootMove(rootCount)
    root.move = move
    root.score = 0
    root.previous = 0
    root.bound = 0
    root.depth = 0
    store<u16>(rootLine(rootCount), <u16>move)
    store<u16>(rootLine(rootCount), 0, 2)
    rootCount++
  }
}

export function collectRootMoves(): void {
  collect(true)
  if (rootCount == 0) collect(false)
}

export function keepRootLine(index: i32): void {
  copyLine(rootLine(index), rootMove(index).move, 1)
}

function copyRootMove(target: i32, source: i32): void {
  const from = changetype<usize>(rootMove(source))
  memory.copy(changetype<usize>(rootMove(target)), from, ROOT_MOVE_SIZE)
}

/** Behind the moves there is room for one that is swapped and one that is kept. */
export function setAsideBest(): void {
  copyRootMove(rootCount + 1, 0)
}

/** Puts the move set aside back in front, if it is still the one that is chosen. */
export function bringBackBest(chosen: i32): bool {
  if (rootMove(rootCount + 1).move != chosen) return false
  copyRootMove(0, rootCount + 1)
  return true
}

function swap(first: i32, second: i32): void {
  copyRootMove(rootCount, first)
  copyRootMove(first, second)
  copyRootMove(second, rootCount)
}

/** Sorts from an index on by score; equal scores keep their order, which holds what was learnt. */
export function sortRootMoves(from: i32, to: i32): void {
  for (let i = from + 1; i < to; i++) {
    for (let j = i; j > from && rootMove(j).score > rootMove(j - 1).score; j--) swap(j, j - 1)
  }
}
