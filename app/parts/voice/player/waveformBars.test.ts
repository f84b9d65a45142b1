import { expect, test } from 'vitest'
import { waveformBars } from './waveformBars'

const recording = (seconds: number | null, peaks = [1]) => ({
  id: String(seconds),
  durationMs: seconds && seconds * 1000,
  peaks,
})

test.each([
  [
    'share the width in proportion to their lengths',
    [recording(30), recording(10)],
    [1, 1, 1, 1, 1, 1, null, 1],
  ],
  ['are flat if their volume is unknown', [recording(4, [])], [0, 0, 0, 0, 0, 0, 0, 0]],
  ['are flat while no length is known', [recording(null)], [0, 0, 0, 0, 0, 0, 0, 0]],
])('recordings %s', (_how, recordings, bars) => {
  expect(waveformBars(recordings, 8)).toEqual(bars)
})
