import { expect, test } from 'vitest'
import { attachmentPath } from './filePaths'

test.each([
  ['image/jpg', 'attachments/1.jpg'],
  ['Text/Plain; charset=utf-8', 'attachments/1.txt'],
  ['text/html', 'attachments/1.bin'],
  ['../../secret', 'attachments/1.bin'],
])('stores a file of type %s at %s', (mime, path) => {
  expect(attachmentPath({ id: '1', mime })).toBe(path)
})
