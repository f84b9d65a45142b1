import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'
import { createVideoPlayer } from 'expo-video'

type Wanted = { kind: 'image' | 'video'; width: number }

/** A smaller picture of a picture or a video, as a "data:" address. */
export async function fileThumbnail(address: string, { kind, width }: Wanted): Promise<string> {
  const source = kind === 'video' ? await firstFrame(address, width) : address
  const drawn = await ImageManipulator.manipulate(source).resize({ width }).renderAsync()
  const { base64 } = await drawn.saveAsync({ base64: true, compress: 0.7, format: SaveFormat.JPEG })
  return `data:image/jpeg;base64,${base64}`
}

async function firstFrame(address: string, maxWidth: number) {
  const player = createVideoPlayer(address)
  try {
    const [frame] = await player.generateThumbnailsAsync(0, { maxWidth })
    if (!frame) throw new Error('This video has no picture.')
    return frame
  } finally {
    player.release()
  }
}
