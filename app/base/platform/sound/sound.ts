import { createAudioPlayer } from 'expo-audio'
import { letPlay } from './soundMode'
import type { OpenSound } from './soundPort'

const UPDATE_INTERVAL_MS = 100

/** Also plays while the phone is silenced or locked. The lock screen shows the title. */
export const openSound: OpenSound = (onNews) => {
  const player = createAudioPlayer(null, { updateInterval: UPDATE_INTERVAL_MS })
  player.addListener('playbackStatusUpdate', ({ currentTime, duration, didJustFinish }) =>
    onNews({
      isPaused: player.paused,
      isOver: didJustFinish,
      seconds: currentTime,
      length: duration,
    }),
  )
  return {
    async load({ address, title, seconds }) {
      await letPlay({ shouldPlayInBackground: true, interruptionMode: 'doNotMix' })
      player.replace(address)
      const metadata = { title, artist: 'Fendles' }
      player.setActiveForLockScreen(true, metadata, {
        showSeekForward: true,
        showSeekBackward: true,
      })
      if (seconds > 0) await player.seekTo(seconds)
    },
    play: () => player.play(),
    pause: () => player.pause(),
    seek: (seconds) => void player.seekTo(seconds),
    close: () => player.remove(),
  }
}
