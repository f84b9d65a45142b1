import { type AudioPlayer, createAudioPlayer } from 'expo-audio'
import { letPlay } from '../sound/soundMode'

let player: AudioPlayer | null = null

/** Rings even if the phone is silenced. */
export async function ring(): Promise<void> {
  player ??= createAudioPlayer(require('../../../assets/timer.wav'))
  // If one of these fails, the alarm must still ring.
  await Promise.allSettled([letPlay(), player.seekTo(0)])
  player.play()
}

export function stopRinging(): void {
  player?.pause()
}

/** Only browsers may refuse to play sounds. */
export const firstTouch = (): Promise<unknown> | null => null
