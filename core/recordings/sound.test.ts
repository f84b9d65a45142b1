import { expect, test } from 'vitest'
import { appendSpoken } from './appendSpoken'
import { createResampler } from './createResampler'
import { resampleBars } from './resampleBars'
import { nextMeterLevel, soundLevel } from './soundLevel'
import { speakerTurns } from './speakerTurns'
import type { RecordingWord } from './transcriptWord'

const tone = (loudness: number, rate = 16_000, hertz = 200) =>
  Float32Array.from(
    { length: rate / 10 },
    (_, index) => loudness * Math.sin((2 * Math.PI * hertz * index) / rate),
  )

test.each([
  ['an empty recording', new Float32Array(), 0],
  ['silence', tone(0), 0],
  ['a whisper', tone(0.0447), 0.556],
  ['a shout', tone(1), 1],
])('measures the level of %s', (_name, samples, level) => {
  expect(soundLevel(createResampler(16_000)(samples))).toBeCloseTo(level, 2)
})

test('raises the meter quickly and lowers it slowly', () => {
  // Without a duration, the meter jumps to the new level.
  expect(nextMeterLevel(0.3, 0.8, 0)).toBe(0.8)
  expect(nextMeterLevel(0, 1, 60)).toBeCloseTo(0.632, 3)
  expect(nextMeterLevel(1, 0, 60)).toBeCloseTo(0.779, 3)
})

test.each([16_000, 44_100, 48_000, 8000])(
  'resamples %i Hz audio without changing its length or pitch',
  (rate) => {
    const convert = createResampler(rate)
    const oneSecond = Array.from({ length: 10 }, () => convert(tone(0.5, rate))).flatMap((part) => [
      ...part,
    ])
    expect(Math.abs(oneSecond.length - 16_000)).toBeLessThanOrEqual(1)
    const rises = oneSecond.filter(
      (sample, index) => sample >= 0 && (oneSecond[index - 1] ?? 0) < 0,
    )
    expect(Math.abs(rises.length - 200)).toBeLessThanOrEqual(1)
  },
)

test.each([
  ['keeps the loudest levels in fewer bars', [0.1, 0.9, 0.3, 0.2], 2, [0.9, 0.3]],
  ['repeats levels to fill more bars', [0.1, 0.9], 4, [0.1, 0.1, 0.9, 0.9]],
  ['limits bars to the height of the waveform', [-1, 3], 2, [0, 1]],
  ['has no bars without levels', [], 4, []],
])('%s', (_name, levels, count, bars) => {
  expect(resampleBars(levels, count)).toEqual(bars)
})

const wordBy = (speaker: string | null, seconds = 4): RecordingWord => ({
  text: 'word',
  start: 0,
  end: seconds,
  speaker,
})
const gap: RecordingWord = { text: ' ', start: 0, end: 0, type: 'spacing' }

// Each turn has its speaker (null if there is only one), the index of its first word, and the index after its last.
test.each([
  ['finds no speaker turns without speech', [gap], []],
  [
    'finds a single turn if the second voice is only a passer-by',
    [wordBy('a'), wordBy('b', 1)],
    [[null, 0, 2]],
  ],
  [
    'finds the turns of two speakers and ignores a passer-by',
    [gap, wordBy('c', 1), wordBy('a'), gap, wordBy('b'), wordBy('c', 1), wordBy('b'), wordBy('a')],
    [
      ['a', 0, 4],
      ['b', 4, 7],
      ['a', 7, 8],
    ],
  ],
])('%s', (_name, words, turns) => {
  expect(speakerTurns(words).map(({ speaker, start, end }) => [speaker, start, end])).toEqual(turns)
})

test.each([
  ['hello', 'Meeting  \n\n', 'Meeting\n\nhello'],
  ['hello', '   ', 'hello'],
  ['', 'Meeting  ', 'Meeting  '],
])('appends the transcript %j to the text %j', (spoken, text, result) => {
  expect(appendSpoken(text, spoken)).toBe(result)
})
