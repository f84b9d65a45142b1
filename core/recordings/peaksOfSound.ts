import { RECORDING_PEAK_COUNT } from './resampleBars'
import { soundLevel } from './soundLevel'

/** The bars of a recording's waveform. `sound` is a WAV file without its header. */
export function peaksOfSound(sound: Uint8Array): number[] {
  // An interrupted recording may end in the middle of a sample.
  const { buffer } = new Uint8Array(sound.subarray(0, sound.length - (sound.length % 2)))
  const samples = new Int16Array(buffer)
  const startOf = (bar: number) => Math.floor((bar * samples.length) / RECORDING_PEAK_COUNT)
  return Array.from({ length: RECORDING_PEAK_COUNT }, (_, bar) =>
    soundLevel(samples.subarray(startOf(bar), startOf(bar + 1))),
  )
}
