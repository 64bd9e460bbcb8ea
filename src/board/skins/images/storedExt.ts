import type { SkinExt } from '../localSkin'
import type { SkinImageRunner } from './skinImageOperations'

/** How this browser can store the pictures of a skin. */
export async function storedExt(runner: SkinImageRunner): Promise<SkinExt> {
  return (await runner.run('canEncodeWebp').catch(() => false)) ? 'webp' : 'png'
}
