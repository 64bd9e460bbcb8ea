import { showFailToast } from 'vant'
import { translate } from '@/locales'
import { platform } from './platform'

/**
 * Saves an exported file, which may still have to be written. A failure is shown, so the promise never
 * rejects; it answers whether the file was saved.
 */
export async function downloadExportFile(
  file: Blob | (() => Blob),
  fileName: string,
): Promise<boolean> {
  try {
    // Whatever asked for the file may close its menu first.
    await new Promise((resolve) => setTimeout(resolve))
    platform.downloadBlob(file instanceof Blob ? file : file(), fileName)
    return true
  } catch (error) {
    console.warn('Export failed', error)
    showFailToast(translate('library.exportFailed'))
    return false
  }
}
