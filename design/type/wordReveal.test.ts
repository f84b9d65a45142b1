import { expect, test } from 'vitest'
import { revealDurationMs, revealedPrefix } from './wordReveal'

test.each([
  ['nothing before the first word is due', 'The sky above', 24, ''],
  ['a word with its space', 'The sky above', 25, 'The '],
  ['two words', 'The sky above', 50, 'The sky '],
  ['the whole text', 'The sky above', 75, 'The sky above'],
  ['nothing if the clock was set back', 'The sky above', -40, ''],
  ['white space together with the first word', '  plum', 25, '  plum'],
  ['white space immediately if there are no words', ' \n ', 0, ' \n '],
  ['an empty text', '', 0, ''],
])('shows %s', (_case, text, elapsed, shown) => {
  expect(revealedPrefix(text, elapsed)).toBe(shown)
})

test('a long text takes no longer than the maximum', () => {
  const text = 'word '.repeat(120)
  expect(revealDurationMs(text)).toBe(1500)
  expect(revealedPrefix(text, 12.5)).toBe('word ')
  expect(revealDurationMs('one two three')).toBe(75)
  expect(revealDurationMs('  ')).toBe(0)
})

test('shows everything at once if the interval or the maximum is 0', () => {
  expect(revealedPrefix('one two', 0, { wordIntervalMs: 0 })).toBe('one two')
  expect(revealedPrefix('one two', 0, { maxTotalMs: 0 })).toBe('one two')
})
