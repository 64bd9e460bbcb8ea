import { utf8Size } from '../utf8'

interface DiagnosticContext {
  worker?: { stdout?: unknown[]; stderr?: unknown[] }
  /** What the engine went through, oldest first. */
  life?: unknown[]
  truncated?: true
  [key: string]: unknown
}

/**
 * A copy of the context that fits into so many bytes, or null when it can't be made to fit. Old engine output goes
 * first, then old steps of its life.
 */
export function fitDiagnosticContext(context: object, maxBytes: number): DiagnosticContext | null {
  const fitted: DiagnosticContext = JSON.parse(JSON.stringify(context))
  const fits = () => utf8Size(JSON.stringify(fitted)) <= maxBytes
  if (fits()) return fitted

  fitted.truncated = true
  const { worker, life } = fitted
  if (Array.isArray(worker?.stdout)) worker.stdout = [...new Set(worker.stdout)]
  if (Array.isArray(worker?.stderr)) worker.stderr = [...new Set(worker.stderr)]
  for (const oldestFirst of [worker?.stdout, worker?.stderr, life]) {
    if (!Array.isArray(oldestFirst)) continue
    while (oldestFirst.length > 0 && !fits()) oldestFirst.shift()
  }
  return fits() ? fitted : null
}
