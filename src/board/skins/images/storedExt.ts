import type { SkinExt } from '../localSkin'
import type { SkinImageWork } from './skinImageOperations'

/** How this browser can store the pictures of a skin. */
export async function storedExt(images: SkinImageWork): Promise<SkinExt> {
  return (await images.run('canEncodeWebp').catch(() => false)) ? 'webp' : 'png'
}
