import { expect, test } from 'vitest'
import {
  checklistBoxBefore,
  isTaskBoxAt,
  isTickedLine,
  readBoxLine,
  setChecklistBoxes,
} from './boxLine'
import { linesOf } from './textLines'

const readFirst = (text: string) => linesOf(text).map(readBoxLine)[0] ?? null

test.each([
  ['- [x] Milk', { boxAt: 3, ticked: true, words: 'Milk', wordsStart: 6 }],
  ['  1) [ ]   Milk  ', { boxAt: 6, ticked: false, words: 'Milk', wordsStart: 11 }],
  ['[X]\tMilk and tea', { boxAt: 1, ticked: true, words: 'Milk and tea', wordsStart: 4 }],
  ['• ☐ Milk', { boxAt: 2, ticked: false, words: 'Milk', wordsStart: 4 }],
  ['☑', { boxAt: 0, ticked: true, words: '', wordsEnd: 1 }],
  ['+ [ ] Milk\r\n', { boxAt: 3, lineEnd: 10, words: 'Milk', wordsEnd: 10 }],
])('%j is a checkbox line', (text, line) => {
  expect(readFirst(text)).toMatchObject(line)
})

test.each([
  '-[ ] Milk',
  '[ ]Milk',
  '[] Milk',
  '[  ] Milk',
  '[y] Milk',
  '✓ Milk',
  'Buy [ ] milk',
  '1234. [ ] Milk',
])('%j isn’t a checkbox line', (text) => expect(readFirst(text)).toBeNull())

test.each([
  ['ticks', '[ ] a', 1, '[x] a'],
  ['ticks', '☐ a', 0, '☑ a'],
  ['unticks', '[X] a', 1, '[ ] a'],
  ['unticks', '☑ a', 0, '☐ a'],
])('%s the box in %j', (action, text, offset, after) => {
  expect(setChecklistBoxes(text, new Map([[offset, action === 'ticks']]))).toBe(after)
})

test('changes nothing if the box is already ticked, or if there is no box at the offset', () => {
  expect(setChecklistBoxes('[X] a', new Map([[1, true]]))).toBe('[X] a')
  expect(setChecklistBoxes('[ ] a', new Map([[0, true]]))).toBe('[ ] a')
})

test('finds the box before an offset if there is only a space in between', () => {
  const text = 'List\n- [x] Buy milk'
  expect(checklistBoxBefore(text, 11)).toEqual({ boxAt: 8, ticked: true })
  for (const offset of [-1, 0, 10, 15, 99]) expect(checklistBoxBefore(text, offset)).toBeNull()
})

test('tells whether there is a checkbox at an offset, except in code', () => {
  const text = 'List\n- [x] Buy milk'
  expect([7, 8, 9].map((offset) => isTaskBoxAt(text, offset))).toEqual([false, true, false])
  expect(isTaskBoxAt('```\n- [ ] code\n```', 7)).toBe(false)
})

test.each(['- [x] Milk', '2. ✓ Milk', '~~Milk~~ ', 'Done: milk'])('%j reads as done', (text) => {
  expect(isTickedLine(text)).toBe(true)
})

test.each(['~~Milk~~ and tea', 'Donegal trip', '- [ ] Milk'])('%j doesn’t read as done', (text) => {
  expect(isTickedLine(text)).toBe(false)
})
