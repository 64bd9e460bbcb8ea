/*
 * Ties one `BoardAudio` to the Vue scope that calls it, to the user's settings and to telemetry.
 * The play functions return at once and drop the answer, so a caller doesn't learn whether
 * anything was heard. Settings are read at the moment of a call or gesture, so a change holds from
 * the next one on.
 */
import { onScopeDispose } from 'vue'
import { platform } from '@/services/platform'
import { Telemetry } from '@/services/telemetry'
import { useSettingsStore } from '@/stores/settings'
import { idleMoment } from '../idleMoment'
import { FALLBACK_SKIN_BASE, skinAssetUrl } from '../skins/skinAssets'
import { BoardAudio } from './boardAudio'
import type { BoardSound, SoundFailure } from './boardSound'

const SELECT_VOLUME = 0.8

/** The sounds of one board, as long as it stands. */
export function useBoardSounds() {
  const { uiSettings } = useSettingsStore()
  const audio = new BoardAudio(
    soundUrl,
    reportFailure,
    platform.nativeAudio,
    () => uiSettings.playSound,
  )
  onScopeDispose(() => audio.dispose())

  return {
    /** Whatever the first picture of the page needs goes first. */
    async loadSounds(): Promise<void> {
      await idleMoment()
      // If the scope ended during the wait, the fetches meet an aborted signal, fail at once and
      // are not reported.
      audio.load()
    },
    /** The host looks at the settings before it asks. */
    playSound(sounds: BoardSound | readonly BoardSound[]): void {
      void audio.play(sounds)
    },
    playSelectSound(): void {
      if (!uiSettings.playSound || !uiSettings.playSelectSound) return
      void audio.play('select', SELECT_VOLUME)
    },
    playEditSound(isCapture = false): void {
      if (uiSettings.playSound) void audio.play(isCapture ? 'capture' : 'move')
    },
  }
}

function soundUrl(name: BoardSound): string {
  return skinAssetUrl(FALLBACK_SKIN_BASE, name, 'wav')
}

/**
 * A failure to wake the output names no sounds, so `url` is empty then.
 */
function reportFailure(stage: SoundFailure, sounds: readonly BoardSound[], error: unknown): void {
  Telemetry.report('fatal', 'audio', `Board audio ${stage} failed`, {
    url: sounds.map(soundUrl).join(' '),
    error: String(error),
  })
}
