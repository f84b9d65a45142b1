import { expect, test } from 'vitest'
import { keepTicksMadeElsewhere } from './keepTicksMadeElsewhere'

test.each([
  [
    'a tick made elsewhere is kept',
    { base: '[ ] a\n[ ] a', stored: '[ ] a\n[x] a', next: 'New\n[ ] a\n[ ] a' },
    'New\n[ ] a\n[x] a',
  ],
  [
    "the person's own tick wins",
    { base: '[x] a\n[ ] b', stored: '[x] a\n[x] b', next: '[ ] a\n[ ] b' },
    '[ ] a\n[x] b',
  ],
  [
    'a reworded line keeps its own tick',
    { base: '[ ] a', stored: '[x] a', next: '[ ] a and b' },
    '[ ] a and b',
  ],
])('%s', (_case, texts, expected) => expect(keepTicksMadeElsewhere(texts)).toBe(expected))
