import { expect, test } from 'vitest'
import { nameForFile } from './nameForFile'

test.each([
  ['replaces forbidden characters', 'Lease [new] 1/2.pdf', 'Lease (new) 1 2.pdf'],
  [
    'shortens a long name but keeps its ending',
    `${'字'.repeat(100)}.pdf`,
    `${'字'.repeat(83)}.pdf`,
  ],
  ['doesn’t cut an emoji in half', '👩‍👧'.repeat(60), '👩‍👧'.repeat(23)],
])('%s', (_what, name, file) => {
  expect(nameForFile(name)).toBe(file)
})
