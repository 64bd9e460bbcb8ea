/** An engine build as a player: it searches inside the call, so that games need no waiting. */
import { openEngine } from '../nodeEngine.mjs'

export async function createPlayer(folder, options = []) {
  const { engine, watch } = await openEngine(folder)
  let lines = []
  watch((line) => lines.push(line))

  function run(command) {
    lines = []
    engine.sendCommand(command)
    return lines
  }

  for (const option of options) run(`setoption name ${option}`)

  return {
    run,
    /** "open", "won", "lost" or "drawn", for the side to move. */
    judge: (moves, start = 'startpos') => {
      run(`position ${start} moves ${moves.join(' ')}`)
      return run('judge').at(-1).split(' ')[1]
    },
    /** The move it chooses and what it thinks of it; a mate counts as 10000. */
    choose: (moves, limits, start = 'startpos') => {
      run(`position ${start} moves ${moves.join(' ')}`)
      const output = run(`go ${limits}`)
      const info = output.findLast((line) => line.includes(' score ')) ?? ''
      const [, unit, value] = info.match(/ score (cp|mate) (-?\d+)/) ?? ['', 'cp', '0']
      const score = unit === 'cp' ? Number(value) : Math.sign(Number(value)) * 10000
      return { move: output.at(-1).split(' ')[1], score }
    },
  }
}
