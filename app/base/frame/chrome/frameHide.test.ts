import { expect, test } from 'vitest'
import { type FrameHide, frameHideRest, frameHideStep } from './frameHide'

const scrollAt = (y: number) => ({ y, contentHeight: 3000, viewportHeight: 800 })

test.each([
  ['not at all', [], 0],
  ['down a little', [111], 0],
  ['down a little more', [144], 0.5],
  ['far down', [400], 1],
  ['down, then up past the start', [144, 90], 0],
  ['far down, then up a little', [400, 377], 1],
  ['far down, then up a little more', [400, 376], 0],
  ['far down, further down, then up a little', [400, 900, 880], 1],
  ['far down, then almost to the top', [400, 64], 0],
  ['far down, then almost to the end', [400, 2160], 0],
])('after scrolling %s, the hidden part of the header is $2', (_where, offsets, progress) => {
  const begun: FrameHide = { progress: 0, anchor: 100 }
  const end = offsets.reduce((hide, y) => frameHideStep(hide, scrollAt(y)), begun)
  expect(end.progress).toBe(progress)
})

test('a fast scroll from the top hides no more of the header than a slow one', () => {
  const atTop = frameHideStep({ progress: 0, anchor: 0 }, scrollAt(10))
  // The first 64 points don't count, however fast they are passed.
  expect(frameHideStep(atTop, scrollAt(92)).progress).toBe(0.25)
})

test('keeps the header on a page that barely scrolls', () => {
  const short = { y: 100, contentHeight: 950, viewportHeight: 800 }
  expect(frameHideStep({ progress: 0, anchor: 0 }, short).progress).toBe(0)
})

test.each([
  [0, 0],
  [32, 0.5],
  [64, 1],
  [100, 1],
])(
  'in a low window, the header scrolls away with the content: after %s points, %s of it',
  (y, progress) => {
    const scroll = { y, contentHeight: 356, viewportHeight: 256 }
    const hide = frameHideStep({ progress: 0, anchor: 0 }, scroll)
    expect(frameHideRest(hide, scroll).progress).toBe(progress)
  },
)

test.each([
  [0.4, 300, 0],
  [0.6, 300, 1],
  [1, 300, 1],
  [0.6, 64, 0],
])(
  'when scrolling stops at $1, the hidden part of the header changes from $0 to $2',
  (progress, y, rest) => {
    expect(frameHideRest({ progress, anchor: 200 }, scrollAt(y))).toEqual({
      progress: rest,
      anchor: y,
    })
  },
)

test('several short scrolls up bring the header back', () => {
  const hidden: FrameHide = { progress: 1, anchor: 400 }
  const afterFirst = frameHideRest(frameHideStep(hidden, scrollAt(385)), scrollAt(385))
  expect(frameHideStep(afterFirst, scrollAt(370)).progress).toBe(0)
})
