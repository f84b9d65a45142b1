import { expect, test } from 'vitest'
import { daySegments, foldWording, type QuietPeriod } from './quietHours'

type Case = [name: string, busy: [number, number][], segments: string[], opened?: QuietPeriod[]]

test.each<Case>([
  ['no events', [], ['before 7am, nothing', '7–23', 'after 11pm, nothing']],
  [
    'an event from 3 to 3:30am, with at least an hour shown on each side',
    [[180, 210]],
    ['before 2am, nothing', '2–5', '5–7am, nothing', '7–23', 'after 11pm, nothing'],
  ],
  [
    'an event just past midnight',
    [[0, 10]],
    ['0–2', '2–7am, nothing', '7–23', 'after 11pm, nothing'],
  ],
  [
    'an event from 6:30 to 7:30am',
    [[390, 450]],
    ['before 5am, nothing', '5–23', 'after 11pm, nothing'],
  ],
  [
    'an event that ends at 11pm',
    [[1320, 1380]],
    ['before 7am, nothing', '7–23', 'after 11pm, nothing'],
  ],
  ['an event just before midnight', [[1410, 1425]], ['before 7am, nothing', '7–24']],
  [
    'a short event during a long one',
    [
      [60, 240],
      [120, 130],
    ],
    ['0–5', '5–7am, nothing', '7–23', 'after 11pm, nothing'],
  ],
  ['a morning that the person unfolded', [], ['0–23', 'after 11pm, nothing'], ['morning']],
  ['an unfolded morning and night', [], ['0–24'], ['night', 'morning']],
])('folds the quiet hours of a day with %s', (_name, busy, expected, opened) => {
  const segments = daySegments(
    busy.map(([from, to]) => ({ from, to })),
    opened,
  )
  const drawn = segments.map((segment) =>
    segment.kind === 'fold' ? foldWording(segment) : `${segment.from / 60}–${segment.to / 60}`,
  )
  expect(drawn).toEqual(expected)
})
