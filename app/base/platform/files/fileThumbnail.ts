import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'
import { createVideoPlayer, type VideoPlayer } from 'expo-video'

type Wanted = { kind: 'image' | 'video'; width: number; second?: number }

export async function fileThumbnail(
  address: string,
  { kind, width, second = 0 }: Wanted,
): Promise<string> {
  const source = kind === 'video' ? await frameOf(address, { second, width }) : address
  const drawn = await ImageManipulator.manipulate(source).resize({ width }).renderAsync()
  const { base64 } = await drawn.saveAsync({ base64: true, compress: 0.7, format: SaveFormat.JPEG })
  return `data:image/jpeg;base64,${base64}`
}

async function frameOf(address: string, { second, width }: { second: number; width: number }) {
  const player = createVideoPlayer(address)
  try {
    await waitUntilLoaded(player)
    const [frame] = await player.generateThumbnailsAsync([second], { maxWidth: width })
    if (!frame) throw new Error('Could not read a frame of the video.')
    return frame
  } finally {
    player.release()
  }
}

/** iPhones return no frames before the video has loaded. */
function waitUntilLoaded(player: VideoPlayer): Promise<void> {
  return new Promise((resolve, reject) => {
    player.addListener('sourceLoad', () => resolve())
    player.addListener('statusChange', ({ error }) => {
      if (error) reject(new Error(error.message))
    })
  })
}
