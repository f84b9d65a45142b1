import { describe, expect, test } from 'vitest'
import { count } from './count'
import { decision } from './decision'
import { failure } from './failure'
import { filedLine } from './filedLine'
import { newShape } from './newShape'
import { progress } from './progress'
import { receipt } from './receipt'

test.each([
  [1, 'note', '1 note'],
  [0, 'note', '0 notes'],
  [2.9, 'old fendle', '2 old fendles'],
  [-1234, 'note', '-1,234 notes'],
  [1234567, 'family', '1,234,567 families'],
  [Number.NaN, 'note', '0 notes'],
])('writes %d %s as "%s"', (n, noun, words) => {
  expect(count(n, noun)).toBe(words)
})

test.each([
  [failure({ verb: 'save', object: 'that' }), 'Couldn’t save that'],
  [failure({ verb: 'save', object: ' ', detail: 'still here.' }), 'Couldn’t save · still here'],
  [failure({ verb: 'open', object: "Ann's…  list — now" }), 'Couldn’t open Ann’s list - now'],
  [
    progress({ verb: 'Building', count: { done: 3, total: 1500 }, object: 'fendles' }),
    'Building 3 of 1500 fendles',
  ],
  [receipt({ did: 'Moved', count: { n: 3, noun: 'task' }, to: 'today' }), 'Moved 3 tasks to today'],
  [receipt({ did: 'Saved.', to: ' ' }), 'Saved'],
  [filedLine([' ', 'Work']), 'Filed to Work'],
  [filedLine(['A', 'B', 'C', 'D']), 'Filed to A, B and 2 more'],
])('writes "%s"', (line, words) => {
  expect(line).toBe(words)
})

test('a confirmation has one question mark and the cancel button first', () => {
  expect(
    decision({
      question: 'Delete 3 notes?!',
      body: "They're gone.",
      confirm: 'Delete',
      destructive: true,
    }),
  ).toEqual({
    title: 'Delete 3 notes?',
    body: 'They’re gone.',
    buttons: [
      { label: 'Cancel', style: 'cancel' },
      { label: 'Delete', style: 'destructive' },
    ],
  })
})

describe('a plan for new fendles', () => {
  const { prose } = newShape
  test.each([
    [prose.moves(0, 5), 'No note moves onto a fendle.'],
    [prose.moves(1, 1), '1 note moves onto these fendles and off the fendles it is on now.'],
    [prose.moves(3, 3), 'All 3 notes move onto these fendles and off the fendles they are on now.'],
    [
      prose.moves(3, 10),
      '3 of 10 notes move onto these fendles and off the fendles they are on now.',
    ],
    [prose.moves(3), '3 notes move onto these fendles and off the fendles they are on now.'],
    [
      prose.notesStay(5, { fits: 5 }, false),
      '5 notes stay where they are: all 5 fit where they are.',
    ],
    [
      prose.notesStay(6, { alone: 1, unsure: 1, fits: 4.5, chosen: -1 }, true),
      '6 notes get no fendle from this plan: 4 fit where they are, 1 could go to more than one fendle and 1 has nothing in common with others.',
    ],
    [prose.notesStay(1, null, false), '1 note stays where it is.'],
    [newShape.partialLine(3, 5, 12, 0), 'Built 3 of 5 fendles · moved 12 notes'],
  ])('writes "%s"', (text, words) => {
    expect(text).toBe(words)
  })
})
