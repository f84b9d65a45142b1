import { expect, test } from 'vitest'
import { extractDateHighlights } from './dateHighlights'
import { detectDateSpans } from './detectDateSpans'

const wednesday = new Date('2024-05-01T10:00:00Z')
const litIn = (text: string) => detectDateSpans(text, wednesday, 'UTC').map((span) => span.text)

test.each([
  ['Pay tomorrow at 3 for two hours', ['tomorrow at 3']],
  ['Rest for 2 days', []],
  ['Call 2 days from now', ['2 days from now']],
  ['Call now, right  now', []],
  ['Report x5pm', []],
  ['会議5pm', ['5pm']],
  ['Call <b>tomorrow</b>, **Friday**', ['tomorrow', 'Friday']],
  ['Call x<b>tomorrow</b>', []],
  ['meet wed at 5', []],
  ['Wed and fri.', ['Wed', 'fri.']],
  ['10:30', []],
  ['Tea at 10:30', ['at 10:30']],
  ['[Friday](https://a.example/x_(y)) and Monday', ['Monday']],
  ['  ', []],
])('%s lights %j', (text, lit) => {
  expect(litIn(text)).toEqual(lit)
})

test.each([
  ['Monday', '2024-5-6'],
  ['last Monday', '2024-4-29'],
  ['movie night Friday', '2024-5-3'],
  ['from 5 to 7 May', '2024-5-5'],
  ['day after tomorrow', '2024-5-3'],
  ['next week Tuesday', '2024-5-7'],
  ['Sat 11th', '2024-5-11'],
  ['Sat 11th May', '2024-5-11'],
  ['20 March', '2024-3-20'],
  ['31 December', '2024-12-31'],
  ['last January', '2024-1-1'],
])('%s is %s', (text, day) => {
  const [span] = detectDateSpans(text, wednesday, 'UTC')
  expect(span).toMatchObject({ hasDay: true, hasTime: false })
  expect([span?.startWall.year, span?.startWall.month, span?.startWall.day].join('-')).toBe(day)
})

test("words are read on the zone's clock, and a stretch has an end", () => {
  const [span] = extractDateHighlights('Monday from 2 to 4pm', wednesday, 'Pacific/Auckland')
  expect(span).toMatchObject({
    start: 0,
    end: 20,
    hasTime: true,
    date: new Date('2024-05-06T02:00:00Z'),
    startWall: { year: 2024, month: 5, day: 6, hour: 14, minute: 0 },
    endDate: new Date('2024-05-06T04:00:00Z'),
    endMeridiemCertain: true,
  })
  const lateInAuckland = new Date('2024-05-01T13:00:00Z')
  const [today] = extractDateHighlights('today', lateInAuckland, 'Pacific/Auckland')
  expect(today?.startWall.day).toBe(2)
})

test('one day named for two times holds for both', () => {
  const [span] = extractDateHighlights('Friday 9pm to midnight', wednesday, 'UTC')
  expect(span).toMatchObject({ startWall: { day: 3, hour: 21 }, endWall: { day: 4, hour: 0 } })
})

test.each([
  ['brackets', `${'['.repeat(50_000)} tomorrow`],
  ['a wide gap', `tomorrow${' '.repeat(50_000)}x`],
])('a long text with %s is read in time', (_case, text) => {
  const start = performance.now()
  expect(litIn(text)).toEqual(['tomorrow'])
  expect(performance.now() - start).toBeLessThan(5000)
})
