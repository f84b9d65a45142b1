import { expect, test } from 'vitest'
import { createScanReader } from './readPicture'
import { turnedPage } from './testFiles'

const LINES = 16

test.each([1, 3] as const)(
  'reads one column after the other, also on a page that was turned %i times',
  { timeout: 100_000 },
  async (quarters) => {
    const columns = ['Blood from the heart', 'Water from the kidney']
    const page = turnedPage(columns, { lines: LINES, quarters })
    const words = columns.flatMap((line) => Array.from({ length: LINES }, () => line)).join('\n')
    expect(await createScanReader()(page)).toBe(words)
  },
)
