type Wanted = { kind: 'image' | 'video'; width: number; second?: number }

export async function fileThumbnail(
  address: string,
  { kind, width: wanted, second = 0 }: Wanted,
): Promise<string> {
  const picture = kind === 'video' ? await frameOf(address, second) : await decodedPicture(address)
  const [width, height] =
    picture instanceof HTMLVideoElement
      ? [picture.videoWidth, picture.videoHeight]
      : [picture.width, picture.height]
  const canvas = document.createElement('canvas')
  canvas.width = Math.min(wanted, width)
  canvas.height = Math.round((canvas.width / width) * height)
  const context = canvas.getContext('2d')
  if (!context) throw new Error('This browser has no 2D canvas.')
  // Transparent areas would become black.
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  // Otherwise, the whole photo would stay in memory until the next garbage collection.
  if (picture instanceof ImageBitmap) picture.close()
  return canvas.toDataURL('image/jpeg', 0.7)
}

/**
 * Decodes the picture in the background. Browsers decode an `Image` again when it is drawn, which blocks the app for up
 * to half a second.
 */
async function decodedPicture(address: string): Promise<ImageBitmap | HTMLImageElement> {
  const response = await fetch(address)
  return createImageBitmap(await response.blob()).catch(() => incompletePicture(address))
}

/** Some photos end early, for example after a failed download. Chromium shows what there is only in an `Image`. */
async function incompletePicture(address: string): Promise<HTMLImageElement> {
  const picture = new Image()
  picture.src = address
  await picture.decode()
  return picture
}

function frameOf(address: string, second: number): Promise<HTMLVideoElement> {
  const video = document.createElement('video')
  return new Promise((resolve, reject) => {
    video.onerror = () => reject(new Error('This browser could not load the video.'))
    video.onseeked = () => resolve(video)
    // Some browsers can't draw a video before the first seek, so this seeks even if `second` is 0.
    video.onloadeddata = () => {
      video.currentTime = Math.max(0.01, second)
    }
    video.muted = true
    video.preload = 'auto'
    video.crossOrigin = 'anonymous'
    video.src = address
  })
}
