import { expect, test } from 'vitest'
import { noteLineTitle } from './noteLineTitle'

test.each([
  ['Buy milk', 'Shopping ', false, 'Shopping'],
  ['Buy milk', 'Shopping', true, null],
  ['Buy milk', ' ', false, null],
  ['Buy milk', 'BUY MILK', false, null],
  ['Buy milk', 'Buy milk and tea', false, 'Buy milk and tea'],
  ['Buy tickets for Rome', 'Buy tickets for Rome in May', false, null],
  ['Book flights for the summer holiday', 'Summer holiday: flights to book', false, null],
  [
    'Book flights for the summer holiday',
    'Summer holiday: things to pack',
    false,
    'Summer holiday: things to pack',
  ],
])('next to the task %j, shows the note %j (typed task: %s) as %j', (text, title, typed, shown) => {
  expect(noteLineTitle(text, title, typed)).toBe(shown)
})
