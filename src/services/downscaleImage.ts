/**
 * The picture as a JPEG that fits into the size; a smaller one keeps its own. What can't be decoded here
 * is answered as it came.
 */
export async function downscaleImage(
  file: File,
  maxWidth = 1920,
  maxHeight = 1080,
  quality = 0.8,
): Promise<File> {
  try {
    const picture = await decode(file)
    try {
      const scale = Math.min(1, maxWidth / picture.width, maxHeight / picture.height)
      const jpeg = await drawJpeg(picture, scale, quality)
      const name = file.name.replace(/\.[^.]*$/, '')
      return new File([jpeg], `${name}.jpg`, { type: 'image/jpeg' })
    } finally {
      if ('close' in picture) picture.close()
    }
  } catch (error) {
    console.warn('[image] The picture goes out as it is', error)
    return file
  }
}

async function decode(file: File): Promise<ImageBitmap | HTMLImageElement> {
  if ('createImageBitmap' in globalThis) return createImageBitmap(file)
  // An older browser.
  const image = new Image()
  image.src = URL.createObjectURL(file)
  try {
    await image.decode()
    return image
  } finally {
    URL.revokeObjectURL(image.src)
  }
}

async function drawJpeg(
  picture: ImageBitmap | HTMLImageElement,
  scale: number,
  quality: number,
): Promise<Blob> {
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.round(picture.width * scale))
  canvas.height = Math.max(1, Math.round(picture.height * scale))
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error('The page has no canvas to draw the picture on')
  // The format knows no transparency, and would show it black.
  pen.fillStyle = 'white'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return new Promise((resolve, reject) => {
    const take = (jpeg: Blob | null) =>
      jpeg ? resolve(jpeg) : reject(new Error('The picture could not be encoded'))
    canvas.toBlob(take, 'image/jpeg', quality)
  })
}
