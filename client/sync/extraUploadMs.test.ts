import { expect, test } from 'vitest'
import { extraUploadMs } from './extraUploadMs'

test.each([
  ['English', 'a', 1_000_000],
  ['Chinese', '字', 3_000_000],
])(
  'allows enough time to upload a long %s text at 8 bytes per millisecond',
  (_language, letter, bytes) => {
    expect(extraUploadMs(letter.repeat(1_000_000))).toBeGreaterThan(bytes / 8)
  },
)
