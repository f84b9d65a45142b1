import { idFrom } from '@fendles/core/ids/recordId'
import { taskRow } from '@fendles/core/tasks/testTaskRow'
import { expect, test } from 'vitest'
import { clampHourHeight, drawnHoursOf, hoursAbove, layoutDay, yOfMinute } from './dayLayout'

const normal = { hourHeight: 44, textScale: 1, opened: [] }

function chip(id: string, minute: number) {
  return { task: taskRow(id), dueOn: '2026-03-10', minute }
}

test('folds the morning and the night of an empty day', () => {
  const layout = layoutDay({ blocks: [], chips: [] }, normal)
  expect(layout.segments.map(({ kind, y }) => [kind, y])).toEqual([
    ['fold', 0],
    ['hours', 28],
    ['fold', 28 + 16 * 44],
  ])
  expect(yOfMinute(layout, 8 * 60 + 30)).toBe(28 + 1.5 * 44)
  expect(yOfMinute(layout, 60)).toBe(14)
})

test('places tasks side by side if they would overlap on the screen, and unfolds the night if they reach into it', () => {
  const chips = [chip('a', 1365), chip('b', 1375)]
  const { segments } = layoutDay({ blocks: [], chips }, normal)
  expect(segments.map(({ kind, from, to }) => [kind, from, to])).toEqual([
    ['fold', 0, 420],
    ['hours', 420, 1440],
  ])
  expect(segments[1]?.things.map(({ lane, lanes }) => [lane, lanes])).toEqual([
    [0, 2],
    [1, 2],
  ])
})

test('draws a task just before midnight within its day', () => {
  const { segments, height } = layoutDay({ blocks: [], chips: [chip('late', 1435)] }, normal)
  const last = segments.at(-1)
  expect(last?.things).toMatchObject([{ id: idFrom('late'), to: 1440 }])
  expect(height).toBe((last?.y ?? 0) + (last?.height ?? 0))
})

test.each([
  ['in the middle of an hour', 28 + 2.5 * 44, 2.5],
  ['in the folded morning', 10, 0],
  ['above the day', -20, 0],
  ['below the day', 1000, 16],
])('counts the unfolded hours above a point %s', (_name, y, hours) => {
  const layout = layoutDay({ blocks: [], chips: [] }, normal)
  expect(hoursAbove(drawnHoursOf(layout), 44, y)).toBe(hours)
})

test.each([
  [Number.NaN, 44],
  [20, 36],
  [200, 160],
  [100.4, 100.4],
])('limits the height of an hour: %s becomes %s', (asked, height) => {
  expect(clampHourHeight(asked)).toBe(height)
})
