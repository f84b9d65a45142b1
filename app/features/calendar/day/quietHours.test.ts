import { expect, test } from 'vitest'
import { daySegments, foldWording, type QuietEnd } from './quietHours'

type Case = [name: string, busy: [number, number][], segments: string[], opened?: QuietEnd[]]

test.each<Case>([
  ['an empty day', [], ['before 7am, nothing', '7–23', 'after 11pm, nothing']],
  [
    'something in the night, with an hour around it',
    [[180, 210]],
    ['before 2am, nothing', '2–5', '5–7am, nothing', '7–23', 'after 11pm, nothing'],
  ],
  ['just past midnight', [[0, 10]], ['0–2', '2–7am, nothing', '7–23', 'after 11pm, nothing']],
  ['over the edge', [[390, 450]], ['before 5am, nothing', '5–23', 'after 11pm, nothing']],
  ['until the edge', [[1320, 1380]], ['before 7am, nothing', '7–23', 'after 11pm, nothing']],
  ['late', [[1410, 1425]], ['before 7am, nothing', '7–24']],
  [
    'two whose hours touch, the longer one first',
    [
      [60, 240],
      [120, 130],
    ],
    ['0–5', '5–7am, nothing', '7–23', 'after 11pm, nothing'],
  ],
  ['a morning that was opened', [], ['0–23', 'after 11pm, nothing'], ['morning']],
  ['both opened', [], ['0–24'], ['night', 'morning']],
])('folds quiet hours: %s', (_name, busy, expected, opened) => {
  const segments = daySegments(
    busy.map(([from, to]) => ({ from, to })),
    opened,
  )
  const drawn = segments.map((segment) =>
    segment.kind === 'fold' ? foldWording(segment) : `${segment.from / 60}–${segment.to / 60}`,
  )
  expect(drawn).toEqual(expected)
})
