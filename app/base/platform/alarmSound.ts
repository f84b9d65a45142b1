import { type AudioPlayer, createAudioPlayer } from 'expo-audio'
import { letPlay } from './soundMode'

let player: AudioPlayer | null = null

/** Rings for some seconds, on a silenced phone too. */
export async function ring(): Promise<void> {
  player ??= createAudioPlayer(require('../../assets/timer.wav'))
  // It rings all the same, from wherever it was stopped.
  await Promise.allSettled([letPlay(), player.seekTo(0)])
  player.play()
}

export function stopRinging(): void {
  player?.pause()
}
