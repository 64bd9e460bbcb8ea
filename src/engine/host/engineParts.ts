import type { EngineDiagnostics } from '../diagnostics/engineDiagnostics'
import type { EngineCommands } from './engineCommands'
import type { EngineEvents } from './engineEvents'
import type { EngineReports } from './engineReports'
import type { EngineSupervisor } from './engineSupervisor'

/** What the parts of the host that deal with searches work with. */
export interface EngineParts {
  supervisor: EngineSupervisor
  commands: EngineCommands
  reports: EngineReports
  diagnostics: EngineDiagnostics
  events: EngineEvents
}
