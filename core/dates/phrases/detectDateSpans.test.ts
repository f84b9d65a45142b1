import { expect, test } from 'vitest'
import { detectDateSpans } from './detectDateSpans'

test('uses winter time for a date after the clocks change, and noon for a date without a time', () => {
  const october = new Date('2026-10-20T08:00:00Z')
  const spans = detectDateSpans(
    'Call on 29 October at 9am, then rest on Friday',
    october,
    'Europe/Berlin',
  )
  expect(spans).toEqual([
    {
      start: 8,
      end: 25,
      text: '29 October at 9am',
      date: new Date('2026-10-29T08:00:00Z'),
      hasTime: true,
      hasDay: true,
    },
    {
      start: 40,
      end: 46,
      text: 'Friday',
      date: new Date('2026-10-23T10:00:00Z'),
      hasTime: false,
      hasDay: true,
    },
  ])
})

test('reads “today” in the given time zone', () => {
  const lateInAuckland = new Date('2024-05-01T13:00:00Z')
  const [today] = detectDateSpans('today', lateInAuckland, 'Pacific/Auckland')
  expect(today?.date).toEqual(new Date('2024-05-02T00:00:00Z'))
})

test.each([
  ['a time isn’t highlighted if it is the end of a word', 'Report x5pm', []],
  ['a time right after Japanese text is highlighted', '会議5pm', ['5pm']],
  [
    'dates with formatting are highlighted',
    'Call <b>tomorrow</b>, **Friday**, _Monday_',
    ['tomorrow', 'Friday', 'Monday'],
  ],
  ['a date isn’t highlighted if it is the bold part of a word', 'Call x<b>tomorrow</b>', []],
  [
    'a date in the text of a link isn’t highlighted',
    '[Friday](https://a.example/x_(y)) and Monday',
    ['Monday'],
  ],
  ['a date in a web address isn’t highlighted', 'https://a.example/2026/04/03/monday', []],
])('%s', (_what, text, highlighted) => {
  const spans = detectDateSpans(text, new Date('2024-05-01T10:00:00Z'), 'UTC')
  expect(spans.map((span) => span.text)).toEqual(highlighted)
})
