import type {
  EngineThinkingRow,
  ThinkingDetailRow,
  ThinkingGroup,
} from '@/analysis/thinking/thinkingDetail'

const MAX_GROUPS = 50

/** Puts a group on top of the list; the oldest ones leave it. */
export function addGroup(
  groups: readonly ThinkingGroup[],
  group: ThinkingGroup,
): readonly ThinkingGroup[] {
  return [group, ...groups].slice(0, MAX_GROUPS)
}

/** Adds lines of a pass to the newest group, where they belong to it: each takes the place of its former self. */
export function addLines(
  groups: readonly ThinkingGroup[],
  lines: readonly EngineThinkingRow[],
): readonly ThinkingGroup[] {
  const [newest = [], ...older] = groups
  const isSamePass = newest.some((row) => row.type === 'engine' && row.fen === lines[0].fen)
  if (!isSamePass) return addGroup(groups, lines)
  const kept = newest.map((row) => lines.find((line) => isSameLine(line, row)) ?? row)
  return [[...kept, ...lines.filter((line) => !kept.includes(line))], ...older]
}

function isSameLine(line: EngineThinkingRow, row: ThinkingDetailRow): boolean {
  return row.type === 'engine' && row.multipv === line.multipv
}
