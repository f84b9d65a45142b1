import { expect, test } from 'vitest'
import { nameForFile } from './nameForFile'

test.each([
  ['Lease [new] 1/2.pdf', 'Lease (new) 1 2.pdf'],
  [`${'字'.repeat(100)}.pdf`, `${'字'.repeat(83)}.pdf`],
  [`${'👩‍👧'.repeat(60)}`, '👩‍👧'.repeat(23)],
])('%.20s can be a file on every device', (name, file) => {
  expect(nameForFile(name)).toBe(file)
})
