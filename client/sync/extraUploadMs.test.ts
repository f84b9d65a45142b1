import { expect, test } from 'vitest'
import { extraUploadMs } from './extraUploadMs'

test.each([
  ['English', 'a', 1_000_000],
  ['Chinese', '字', 3_000_000],
])('a long text in %s has enough time at 8 bytes per millisecond', (_language, letter, bytes) => {
  expect(extraUploadMs(letter.repeat(1_000_000))).toBeGreaterThan(bytes / 8)
})
