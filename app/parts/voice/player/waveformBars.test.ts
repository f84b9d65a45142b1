import { expect, test } from 'vitest'
import { waveformBars } from './waveformBars'

const recording = (seconds: number | null, peaks = [1]) => ({
  id: String(seconds),
  durationMs: seconds && seconds * 1000,
  peaks,
})

test.each([
  [
    'recordings share the width in proportion to their lengths, and the second starts with a gap',
    [recording(30), recording(10)],
    [1, 1, 1, 1, 1, 1, null, 1],
  ],
  ['a recording is flat if its volume is unknown', [recording(4, [])], [0, 0, 0, 0, 0, 0, 0, 0]],
  ['a recording is flat if its length is unknown', [recording(null)], [0, 0, 0, 0, 0, 0, 0, 0]],
])('%s', (_title, recordings, bars) => {
  expect(waveformBars(recordings, 8)).toEqual(bars)
})
