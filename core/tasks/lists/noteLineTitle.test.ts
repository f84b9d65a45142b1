import { expect, test } from 'vitest'
import { noteLineTitle } from './noteLineTitle'

test.each([
  ['Buy milk', 'Shopping ', 'Shopping'],
  ['Buy milk', ' ', null],
  ['Buy milk', 'BUY MILK', null],
  ['Buy milk', 'Buy milk and tea', 'Buy milk and tea'],
  ['Buy tickets for Rome', 'Buy tickets for Rome in May', null],
  ['Book flights for the summer holiday', 'Summer holiday: flights to book', null],
  [
    'Book flights for the summer holiday',
    'Summer holiday: things to pack',
    'Summer holiday: things to pack',
  ],
])('next to the task %j, shows the note title %j as %j', (text, title, shown) => {
  expect(noteLineTitle(text, title, false)).toBe(shown)
})

test('shows no note title if the note consists only of the task', () => {
  expect(noteLineTitle('Buy milk', 'Shopping', true)).toBeNull()
})
