/** What the loader calls. */
import { publishPosition } from './board'
import { newAge } from './hash'
import { sayVerdict } from './judge'
import { clearCounters, limits, startClock } from './limits'
import { INPUT, INPUT_SIZE, homeOf, moveInto } from './memory'
import { countPositions } from './moves'
import { declareOptions, forgetAll, readOption } from './options'
import { isPositionSet, readPosition, setUpStart, wordMove } from './position'
import { choose, clearChosen } from './root'
import { buildReductions } from './search'
import { resetSettings, settings } from './settings'
import { askToStop, clearStop, enterSearch, isThreaded, leaveSearch, mustStop } from './shared'
import { buildBoardTables } from './tables'
import {
  beginLine,
  endLine,
  keepWord,
  nextWord,
  openCommand,
  say,
  takeOutput,
  wordIs,
  wordNumber,
  write,
  writeNumber,
  writeWord,
} from './text'
import { think } from './think'

export { lowerThreads } from './options'

const MOST_DEPTH: i64 = 1000

/** Where the loader writes a command, and how long it may be with its closing zero. */
export function wasm_input(): usize {
  return INPUT
}

export function wasm_input_size(): usize {
  return INPUT_SIZE
}

/** Prepares the memory, which is new and empty; called once, by the instance that takes the commands. */
export function start(): void {
  buildBoardTables()
  buildReductions()
  resetSettings()
  moveInto(homeOf(0))
  forgetAll()
  setUpStart()
}

function refuseArgument(): void {
  beginLine()
  write('info string ERROR command=go code=invalid_go_argument arg=')
  writeWord()
  write(" message=Invalid argument for '")
  writeWord()
  write("'")
  endLine()
}

/** A limit of 0 or below, like one that is no number, is none. */
function readLimit(): i64 {
  return nextWord() ? max<i64>(0, wordNumber(0)) : 0
}

function readChosen(): void {
  while (nextWord()) {
    const move = wordMove()
    if (move == 0) {
      keepWord()
      return
    }
    choose(move)
  }
}

function readGo(): void {
  limits.milliseconds = 0
  limits.nodes = 0
  limits.depth = 0
  clearChosen()
  while (nextWord()) {
    if (wordIs('movetime')) limits.milliseconds = readLimit()
    else if (wordIs('depth')) limits.depth = <i32>min(MOST_DEPTH, readLimit())
    else if (wordIs('nodes')) limits.nodes = readLimit()
    else if (wordIs('searchmoves')) readChosen()
    else if (!wordIs('infinite')) refuseArgument()
  }
}

function countFrom(depth: i32): void {
  beginLine()
  write('Nodes searched: ')
  writeNumber(countPositions(depth, 0))
  endLine()
}

function go(): void {
  startClock()
  readGo()
  if (!isPositionSet()) {
    say('bestmove (none)')
    return
  }
  publishPosition()
  newAge()
  clearCounters()
  clearStop()
  // In the threaded builds the loader wakes the threads, each of which calls searchThread.
  if (isThreaded()) {
    searchWanted = true
    return
  }
  think(1)
  moveInto(homeOf(0))
}

let searchWanted: bool = false

/** How many threads the loader has to wake after a command: 0 unless it began a search. */
export function threadsToWake(): i32 {
  const wanted = searchWanted
  searchWanted = false
  return wanted ? settings.threads : 0
}

export function threadCount(): i32 {
  return settings.threads
}

/** Runs one thread's share of the search that "go" has prepared. */
export function searchThread(thread: i32): void {
  if (thread == 1) {
    think(thread)
    return
  }
  enterSearch()
  // A helper that wakes when the search is over must not touch what the next command changes.
  if (!mustStop()) think(thread)
  leaveSearch()
}

/** Runs the command in the input buffer. */
export function wasm_uci_execute(): void {
  openCommand()
  if (!nextWord()) return
  if (wordIs('uci')) {
    say('id name Qivora Engine')
    say('id author the Qivora developers')
    declareOptions()
    say('uciok')
  } else if (wordIs('isready')) {
    say('readyok')
  } else if (wordIs('setoption')) {
    readOption()
  } else if (wordIs('ucinewgame')) {
    forgetAll()
  } else if (wordIs('position')) {
    readPosition()
  } else if (wordIs('go')) {
    if (nextWord() && wordIs('perft')) {
      countFrom(<i32>min<i64>(8, readLimit()))
    } else {
      keepWord()
      go()
    }
  } else if (wordIs('judge')) {
    sayVerdict()
  } else if (wordIs('stop')) {
    askToStop()
  } else {
    beginLine()
    write('info string Unknown command: ')
    writeWord()
    endLine()
  }
}

/** Hands over the text written since the last call: stream 0 is the output, 1 the (silent) errors. */
export function wasm_io_take(stream: i32): usize {
  return stream == 0 ? takeOutput() : 0
}
