/** How to ask for a picture so that its pixels stay readable; undefined for this page's own. */
export function crossOriginFor(url: unknown): 'anonymous' | undefined {
  const pageOrigin = globalThis.location?.origin
  if (typeof url !== 'string' || !/^https?:/i.test(url) || !pageOrigin) return undefined
  try {
    return new URL(url).origin === pageOrigin ? undefined : 'anonymous'
  } catch {
    return undefined
  }
}

/** The address of the picture that sent the event, as it was given. */
export function pictureAddress({ target }: Event): string {
  return (target instanceof HTMLImageElement && target.getAttribute('src')) || ''
}

export function loadImage(url: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image()
    image.crossOrigin = crossOriginFor(url) ?? null
    image.addEventListener('load', () => resolve(image))
    image.addEventListener('error', () => reject(new Error(`Failed to load image: ${url}`)))
    image.src = url
  })
}
