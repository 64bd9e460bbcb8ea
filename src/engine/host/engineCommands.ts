import { readWhole } from '@/core/numbers'
import { Telemetry } from '@/services/telemetry'
import { clampHash, clampThreads } from '../builds/engineLimits'
import { type MemoryClamp, type MemoryOption, isMemoryOption } from '../output/memoryClamp'
import {
  type OptionValue,
  type UciOptionDecl,
  filterDeclaredOptions,
  optionCommandText,
} from '../output/uciOptions'
import { engineSentinel } from '../sentinel/engineSentinel'
import type { OptionTrigger } from './engineEvents'
import type { EngineSupervisor } from './engineSupervisor'
import type { EngineOptions, ReadyOkOwner, WorkerSession } from './workerSession'

const SKILL = 'Skill Level'
const FULL_SKILL = 20
const MEMORY_COMMAND = /^setoption\s+name\s+(hash|threads)\s+value\s+(\d+)/i

/** Everything that is said to the engine goes through here. */
export class EngineCommands {
  lastCommand: string | null = null
  optionTrigger: OptionTrigger = 'setoption'
  /** The search that the engine is on: its output will name it. */
  jobId: number | undefined
  private optionSource: OptionTrigger = 'setoption'
  /** How well the engine is to play, and what it was told last. */
  private skill: OptionValue | undefined
  private toldSkill: OptionValue | undefined

  constructor(private readonly supervisor: EngineSupervisor) {}

  /** Waits while a worker starts. Without any worker it is dropped: a start tells the engine all anew. */
  send(command: string): void {
    const { session } = this.supervisor
    if (!command || !session) return
    console.log(` < ${command}`)
    this.lastCommand = command
    if (session.isRunning) this.post(session, command)
    else session.hold(command)
  }

  introduce(options: EngineOptions, declared: readonly UciOptionDecl[]): void {
    this.optionSource = 'startup'
    this.send('uci')
    this.setOptions(options, declared)
    this.optionSource = 'setoption'
  }

  sendHeldBack(): void {
    const { session } = this.supervisor
    if (!session) return
    for (const command of session.heldBack.splice(0)) this.post(session, command)
  }

  /** The threads first: they decide how the engine lays out its memory. */
  setOptions(options: EngineOptions, declared: readonly UciOptionDecl[]): void {
    const { Threads, Hash, ...others } = filterDeclaredOptions(options, declared)
    for (const [name, value] of Object.entries({ Threads, Hash, ...others })) {
      if (value !== undefined) this.setOption(name, value)
    }
  }

  setOption(name: string, value: OptionValue): void {
    const option = memoryOptionOf(name)
    if (option) this.setMemoryOption(option, value)
    else this.send(optionCommandText(name, value))
    if (name === SKILL) this.skill = this.toldSkill = value
  }

  /** Only an opponent plays weaker than it can; an analysis wants all of it. */
  setStrength(isOpponent: boolean): void {
    const skill = isOpponent ? this.skill : FULL_SKILL
    if (this.skill === undefined || skill === undefined || skill === this.toldSkill) return
    this.toldSkill = skill
    this.send(optionCommandText(SKILL, skill))
  }

  private setMemoryOption(option: MemoryOption, value: OptionValue): void {
    const { session, limits } = this.supervisor
    if (!session || !limits) return
    const size = option === 'Hash' ? clampHash(value, limits) : clampThreads(value, limits)
    session.requested[option] = readWhole(value) || size
    if (size === session.effective[option]) return
    this.send(optionCommandText(option, size))
    this.optionTrigger = this.optionSource
    session.effective[option] = size
    this.tellSizes(session)
  }

  noteClamp({ option, actual }: MemoryClamp): void {
    const { session } = this.supervisor
    if (!session) return
    session.noteClamp(option, actual)
    this.tellSizes(session)
  }

  private tellSizes(session: WorkerSession): void {
    const { Hash: hash, Threads: threads } = session.effective
    Telemetry.setContext({ hash, threads })
  }

  private post(session: WorkerSession, command: string): void {
    const isGuarded = this.armSentinel(session, command)
    session.command(command, this.jobId)
    if (isGuarded) this.askReady('sentinel')
  }

  /** More memory may end the page, so a record of it must stand before the engine hears of it. */
  private armSentinel(session: WorkerSession, command: string): boolean {
    const [, name = '', digits] = MEMORY_COMMAND.exec(command) ?? []
    const option = memoryOptionOf(name)
    if (!option) return false
    const { requested, effective } = session
    const sizes = {
      Hash: effective.Hash ?? requested.Hash,
      Threads: effective.Threads ?? requested.Threads,
      [option]: Number(digits),
    }
    engineSentinel.arm({
      hash: sizes.Hash,
      threads: sizes.Threads,
      wasmType: this.supervisor.wasmType,
      tier: this.supervisor.limits?.tier ?? null,
    })
    return true
  }

  /** The engine answers each question once, in their order. */
  askReady(owner: ReadyOkOwner): void {
    const { session } = this.supervisor
    if (!session) return
    console.log(' < isready')
    session.readyOkOwners.push(owner)
    session.command('isready', this.jobId)
  }

  /** Answers whose question the engine's "readyok" is for, if it is for one of ours. */
  takeReadyOk(): ReadyOkOwner | undefined {
    const { readyOkOwners: owners = [] } = this.supervisor.session ?? {}
    const owner = owners.shift()
    if (owner === 'sentinel' && !owners.includes('sentinel')) engineSentinel.onReadyOk()
    return owner
  }
}

function memoryOptionOf(name: string): MemoryOption | null {
  const option = name.charAt(0).toUpperCase() + name.slice(1).toLowerCase()
  return isMemoryOption(option) ? option : null
}
