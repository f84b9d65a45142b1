import { expect, test } from 'vitest'
import { write } from './testNote'

test.each([
  ['becomes a heading', '- a|\n\t- c\n\t\t- d', '[style.heading]', '## a|\n   - c\n       - d'],
  [
    'is typed again',
    '- a|\n\t- c\n\t\t- d',
    '<Backspace><Backspace>- b',
    '- b|\n\n   - c\n       - d',
  ],
  [
    'is deleted',
    'a\n- |b\n  - c\n    - |d\n      - e\n    - f\n  - g',
    '<Backspace>',
    'a\n   - |d\n     - e\n   - f\n  - g',
  ],
  ['is deleted below another', '- a\n\t- |b\n\t\t- |c\n\t- d', '<Backspace>', '- a\n  - |c\n  - d'],
])('the items inside one that %s stay items', (_what, before, keys, after) => {
  expect(write(before, keys)).toBe(after)
})
