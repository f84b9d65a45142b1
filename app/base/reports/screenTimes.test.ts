import { expect, test } from 'vitest'
import { createReadyWatch } from './createReadyWatch'
import { createScreenTimer } from './createScreenTimer'
import { routePatternFromSegments } from './routePatternFromSegments'

test.each([
  [['(library)', '(tabs)', 'note', '[id]'], '/note/[id]'],
  [['', 'search'], '/search'],
  [[], '/'],
])('reports the route %j as %s', (segments, screen) => {
  expect(routePatternFromSegments(segments)).toBe(screen)
})

test('measures how long a screen is visible', () => {
  const timer = createScreenTimer()
  expect(timer.enter('/', 1000)).toBeNull()
  expect(timer.enter('/', 2000)).toBeNull()
  expect(timer.pause(5000)).toEqual({ screen: '/', duration_ms: 4000 })
  expect(timer.pause(6000)).toBeNull()
  timer.resume(9000)
  timer.resume(9500)
  expect(timer.enter('/search', 10_000)).toEqual({ screen: '/', duration_ms: 1000 })
  // The clock was set back.
  expect(timer.pause(9000)).toEqual({ screen: '/search', duration_ms: 0 })
  expect(timer.enter('/', 12_000)).toBeNull()
})

test.each<[string, [isReady: boolean, at: number][], (number | null)[]]>([
  [
    'reports nothing for a screen that was ready at the first check',
    [true, false, true].map((isReady) => [isReady, 900]),
    [],
  ],
  [
    'reports a screen’s wait for its content only once',
    [
      [false, 0],
      [true, 1200],
      [false, 1300],
      [true, 1400],
    ],
    [1200],
  ],
])('%s', (_which, checks, expected) => {
  const check = createReadyWatch(0)
  const times = checks.map(([isReady, at]) => check(isReady, at))
  expect(times.filter((time) => time !== null)).toEqual(expected)
})
