/** The options that an application can set. */
import { clearLearnt, reserve } from './hash'
import {
  ALLOW_CHASE,
  ASIAN_RULE,
  BEST_SKILL,
  CHINESE_RULE,
  MOST_HASH,
  MOST_THREADS,
  SCORE_ELO,
  SCORE_PAWN,
  SCORE_RAW,
  SKY_RULE,
  settings,
} from './settings'
import { isThreaded } from './shared'
import { beginLine, endLine, nextWord, say, wordIs, wordNumber, write, writeNumber } from './text'

const MOST_LINES: i32 = 128

function declareSpin(name: string, value: i32, least: i32, most: i32): void {
  beginLine()
  write('option name ')
  write(name)
  write(' type spin default ')
  writeNumber(value)
  write(' min ')
  writeNumber(least)
  write(' max ')
  writeNumber(most)
  endLine()
}

export function declareOptions(): void {
  declareSpin('Threads', 1, 1, isThreaded() ? MOST_THREADS : 1)
  declareSpin('Hash', 16, 1, MOST_HASH)
  say('option name Clear Hash type button')
  declareSpin('MultiPV', 1, 1, MOST_LINES)
  declareSpin('Skill Level', BEST_SKILL, 0, BEST_SKILL)
  say(
    'option name Repetition Rule type combo default AsianRule var AsianRule var SkyRule var ChineseRule var AllowChase',
  )
  say('option name Sixty Move Rule type check default false')
  declareSpin('Mate Threat Depth', 6, 0, 10)
  say('option name ScoreType type combo default Elo var Elo var PawnValueNormalized var Raw')
}

function sayLowered(option: string, requested: i32, actual: i32): void {
  beginLine()
  write('info string memclamp option=')
  write(option)
  write(' requested=')
  writeNumber(requested)
  write(' actual=')
  writeNumber(actual)
  endLine()
}

/** Applies both sizes, which share one memory; what doesn't fit is lowered and said so. */
function resize(threads: i32, megabytes: i32): void {
  let hash = megabytes
  while (hash > 1 && !reserve(threads, hash)) hash >>= 1
  let count = threads
  while (count > 1 && !reserve(count, hash)) count--
  settings.threads = count
  settings.hash = hash
  clearLearnt()
  if (hash != megabytes) sayLowered('Hash', megabytes, hash)
  if (count != threads) sayLowered('Threads', threads, count)
}

/** Goes on with the threads that the browser could start. */
export function lowerThreads(actual: i32): void {
  const wanted = settings.threads
  resize(actual, settings.hash)
  sayLowered('Threads', wanted, actual)
}

export function forgetAll(): void {
  resize(settings.threads, settings.hash)
}

function within(least: i32, most: i32, fallback: i32): i32 {
  return <i32>max<i64>(least, min<i64>(most, wordNumber(fallback)))
}

/** Moves on behind "value"; false when the command gives none. */
function findValue(): bool {
  while (nextWord()) {
    if (wordIs('value')) return nextWord()
  }
  return false
}

function readRule(): void {
  if (wordIs('AsianRule')) settings.rule = ASIAN_RULE
  else if (wordIs('SkyRule')) settings.rule = SKY_RULE
  else if (wordIs('ChineseRule')) settings.rule = CHINESE_RULE
  else if (wordIs('AllowChase')) settings.rule = ALLOW_CHASE
}

function readScoreType(): void {
  if (wordIs('Elo')) settings.scoreType = SCORE_ELO
  else if (wordIs('PawnValueNormalized')) settings.scoreType = SCORE_PAWN
  else if (wordIs('Raw')) settings.scoreType = SCORE_RAW
}

/** Runs "setoption name N [value V]"; unknown names are passed over, as old settings may hold some. */
export function readOption(): void {
  if (!nextWord() || !wordIs('name') || !nextWord()) return
  if (wordIs('Clear')) {
    forgetAll()
    return
  }
  if (wordIs('Threads')) {
    if (findValue())
      resize(within(1, isThreaded() ? MOST_THREADS : 1, settings.threads), settings.hash)
  } else if (wordIs('Hash')) {
    if (findValue()) resize(settings.threads, within(1, MOST_HASH, settings.hash))
  } else if (wordIs('MultiPV')) {
    if (findValue()) settings.lines = within(1, MOST_LINES, settings.lines)
  } else if (wordIs('Skill')) {
    if (findValue()) settings.skill = within(0, BEST_SKILL, settings.skill)
  } else if (wordIs('Repetition')) {
    if (findValue()) readRule()
  } else if (wordIs('Sixty')) {
    if (findValue()) settings.sixtyMoves = wordIs('true')
  } else if (wordIs('Mate')) {
    if (findValue()) settings.mateThreatDepth = within(0, 10, settings.mateThreatDepth)
  } else if (wordIs('ScoreType')) {
    if (findValue()) readScoreType()
  }
}
