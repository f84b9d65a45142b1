import { expect, test } from 'vitest'
import { plainText } from '../note-text/plainText'
import { escapePaths } from './escapeBackslashes'

test.each([
  ['Windows paths as they are', '\\\\nas\\$a, "C:\\My *\\.git"', '\\\\nas\\$a, "C:\\My *\\.git"'],
  ['escaped Windows paths without the escapes', 'C:\\\\Users\\\\a\\_b', 'C:\\Users\\a_b'],
  ['other escaped characters without the escapes', '\\*tea\\*', '*tea*'],
])('pasted text shows %s', (_what, text, shown) => {
  expect(plainText(escapePaths(text))).toBe(shown)
})
