import { expect, test } from 'vitest'
import { readDevSignIn } from './devSignIn'

test.each([
  ['blanks around the ticket', { ticket: ' abc ', name: 'Ana' }, { ticket: 'abc', name: 'Ana' }],
  ['several tickets', { ticket: ['a', 'b'], name: ['Ana'] }, { ticket: 'a', name: 'Ana' }],
  ['a blank ticket', { ticket: '  ', name: 'Ana' }, null],
  ['no ticket', {}, null],
  [
    'a name without visible characters',
    { ticket: 'a', name: '\u0007 ' },
    { ticket: 'a', name: null },
  ],
  [
    'a line break and extra spaces in the name',
    { ticket: 'a', name: 'An\na   Maria' },
    { ticket: 'a', name: 'Ana Maria' },
  ],
  ['a long name', { ticket: 'a', name: 'x'.repeat(60) }, { ticket: 'a', name: 'x'.repeat(40) }],
])('reads a sign-in link with %s', (_what, parameters, expected) => {
  expect(readDevSignIn(parameters)).toEqual(expected)
})
