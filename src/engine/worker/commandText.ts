const MAX_LENGTH = 2000
const KEPT_MOVES = 40
const GAP = ' … '
const SUMMARY_LENGTH = 80
const MOVES = ' moves '

/** A command in few words, for reports: a position is told by its number of moves. */
export function summarizeCommand(command: string): string {
  if (!command.startsWith('position')) return command.slice(0, SUMMARY_LENGTH)
  return `position (${movesIn(command).length} moves)`
}

function movesIn(command: string): string[] {
  const at = command.indexOf(MOVES)
  return at < 0
    ? []
    : command
        .slice(at + MOVES.length)
        .split(' ')
        .filter(Boolean)
}

/** Keeps both ends of a long command. Of a long game the last moves count most. */
export function truncateCommand(command: string): string {
  if (command.length <= MAX_LENGTH) return command
  const at = command.indexOf(MOVES)
  if (at < 0) {
    const half = Math.floor((MAX_LENGTH - GAP.length) / 2)
    return command.slice(0, half) + GAP + command.slice(-half)
  }

  const moves = movesIn(command)
  const tail = moves.slice(-KEPT_MOVES).join(' ')
  const room = Math.max(0, MAX_LENGTH - GAP.length - tail.length)
  let head = command.slice(0, at + MOVES.length)
  if (room <= head.length) return head.slice(0, room) + GAP + tail

  for (const [index, move] of moves.slice(0, -KEPT_MOVES).entries()) {
    const longer = index === 0 ? head + move : `${head} ${move}`
    if (longer.length > room) break
    head = longer
  }
  return head + GAP + tail
}
