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
  ['[X] a', 1, true, '[X] a'],
  ['[X] a', 1, false, '[ ] a'],
  ['[ ] a', 1, true, '[x] a'],
  ['☐ a', 0, true, '☑ a'],
  ['☑ a', 0, false, '☐ a'],
  ['[ ] a', 0, true, '[ ] a'],
])('in %j, sets the box at %i to %s', (text, offset, ticked, after) => {
  expect(setChecklistBoxes(text, new Map([[offset, ticked]]))).toBe(after)
})

test('finds the box right before an offset', () => {
  const text = 'List\n- [x] Buy milk'
  expect(checklistBoxBefore(text, 11)).toEqual({ boxAt: 8, ticked: true })
  for (const offset of [-1, 0, 10, 15, 99]) expect(checklistBoxBefore(text, offset)).toBeNull()
  expect([7, 8, 9].map((offset) => isTaskBoxAt(text, offset))).toEqual([false, true, false])
  expect(isTaskBoxAt('```\n- [ ] code\n```', 7)).toBe(false)
})

test.each([
  ['- [x] Milk', true],
  ['2. ✓ Milk', true],
  ['~~Milk~~ ', true],
  ['Done: milk', true],
  ['~~Milk~~ and tea', false],
  ['Donegal trip', false],
  ['- [ ] Milk', false],
])('%j reads as done: %s', (text, done) => expect(isTickedLine(text)).toBe(done))
