export const BOARD_SOUNDS = ['move', 'capture', 'check', 'checkmate', 'select'] as const
export type BoardSound = (typeof BOARD_SOUNDS)[number]

/** What fails: fetching a file, waking the page's sound, or playing. */
export type SoundFailure = 'load' | 'resume' | 'play'

export type OnSoundError = (
  stage: SoundFailure,
  sounds: readonly BoardSound[],
  error: unknown,
) => void
