import { expect, test } from 'vitest'
import { browserColumns } from './browserColumns'

test.each([
  [
    'divides the width between names and preview on the narrowest phones',
    { width: 320 },
    [147, 173],
  ],
  ['divides the width between names and preview on common phones', { width: 393 }, [205, 188]],
  ['divides the width between names and preview on large phones', { width: 430 }, [224, 206]],
  ['shows one column in very narrow windows', { width: 319 }, [319, 319]],
  ['shows one column on phones held sideways', { width: 852, height: 393 }, [852, 852]],
  ['shows one column with large text', { fontScale: 1.3 }, [393, 393]],
])('%s', (_rule, screen, widths) => {
  const columns = browserColumns({ width: 393, height: 852, fontScale: 1, ...screen })
  expect([columns.nameWidth, columns.previewWidth]).toEqual(widths)
})
