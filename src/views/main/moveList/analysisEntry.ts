/** The way from the move list to the analysis of the whole game. */
export interface AnalysisEntry {
  state: 'idle' | 'running' | 'done'
  text: string
  title: string
  percent: number
}
