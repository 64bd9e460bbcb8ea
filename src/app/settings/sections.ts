export const SETTINGS_SECTIONS = ['board', 'play', 'analysis', 'display', 'sound', 'about'] as const
export type SettingsSection = (typeof SETTINGS_SECTIONS)[number]

/** Those that have a page of finer settings behind them. */
export const ADVANCED_SECTIONS: readonly SettingsSection[] = ['play', 'analysis']

/** The board's section stands before them, by itself. */
export const SECTION_GROUPS: readonly {
  key: 'playAnalysis' | 'general' | ''
  sections: readonly SettingsSection[]
}[] = [
  { key: 'playAnalysis', sections: ['play', 'analysis'] },
  { key: 'general', sections: ['display', 'sound'] },
  { key: '', sections: ['about'] },
]

/** An address may name any section, also one of an older version. */
export function isSettingsSection(name: unknown): name is SettingsSection {
  return SETTINGS_SECTIONS.some((section) => section === name)
}
