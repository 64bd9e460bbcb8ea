/** What the search says of itself while it runs, in the form of UCI. */
import { fullness } from './hash'
import { elapsed, totalNodes } from './limits'
import { MATE } from './mate'
import { rootLine, rootMove } from './root'
import { writeChances, writeScore } from './score'
import { beginLine, endLine, write, writeMove, writeNumber } from './text'

/** Shows one of the lines found, the best as number 1. */
export function report(index: i32, depth: i32): void {
  const root = rootMove(index)
  const total = totalNodes()
  const time = elapsed()
  beginLine(false)
  write('info depth ')
  writeNumber(depth)
  write(' seldepth ')
  writeNumber(root.deepest)
  write(' multipv ')
  writeNumber(index + 1)
  writeScore(root.score)
  if (root.bound > 0) write(' lowerbound')
  if (root.bound < 0) write(' upperbound')
  writeChances(root.score)
  write(' nodes ')
  writeNumber(total)
  write(' nps ')
  writeNumber((total * 1000) / max<i64>(time, 1))
  write(' hashfull ')
  writeNumber(fullness())
  write(' time ')
  writeNumber(time)
  write(' pv')
  for (let at = rootLine(index); load<u16>(at) != 0; at += 2) {
    write(' ')
    writeMove(load<u16>(at))
  }
  endLine()
}

/** A side without a legal move has lost; there is nothing to search. */
export function sayLost(): void {
  beginLine()
  write('info depth 0 seldepth 0 multipv 1')
  writeScore(-MATE)
  writeChances(-MATE)
  write(' nodes 0 nps 0 hashfull 0 time 0')
  endLine()
}
