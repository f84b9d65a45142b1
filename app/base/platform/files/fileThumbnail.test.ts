import { expect, test, vi } from 'vitest'
import { fileThumbnail } from './fileThumbnail'

/** A simulated iPhone video player, which has no frames until it has loaded the video. */
vi.mock('expo-video', () => ({
  createVideoPlayer(address: string) {
    const listeners: Record<string, (event: object) => void> = {}
    const player = { opened: '' }
    setTimeout(() => {
      if (address.endsWith('.broken')) {
        listeners.statusChange?.({ status: 'error', error: { message: 'Cannot Open' } })
        return
      }
      player.opened = address
      listeners.sourceLoad?.({})
    })
    return {
      addListener: (name: string, listener: (event: object) => void) => {
        listeners[name] = listener
      },
      generateThumbnailsAsync: async (seconds: number[]) =>
        player.opened ? seconds.map((second) => `${player.opened} at ${second}`) : [],
      release: () => {},
    }
  },
}))
vi.mock('expo-image-manipulator', () => ({
  SaveFormat: {},
  ImageManipulator: {
    manipulate: (source: string) => ({
      resize: () => ({
        renderAsync: async () => ({ saveAsync: async () => ({ base64: source }) }),
      }),
    }),
  },
}))

const still = (address: string) => fileThumbnail(address, { kind: 'video', width: 480, second: 7 })

test('returns a frame of a video once it has loaded', async () => {
  expect(await still('sea.mp4')).toContain('sea.mp4 at 7')
  await expect(still('sea.broken')).rejects.toThrow('Cannot Open')
})
