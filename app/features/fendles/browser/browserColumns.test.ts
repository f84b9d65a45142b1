import { expect, test } from 'vitest'
import { browserColumns } from './browserColumns'

test.each([
  ['the narrowest phones', { width: 320 }, [147, 173]],
  ['common phones', { width: 393 }, [205, 188]],
  ['large phones', { width: 430 }, [224, 206]],
  ['narrower windows', { width: 319 }, [319, 319]],
  ['phones that lie on their side', { height: 393 }, [393, 393]],
  ['phones with large text', { fontScale: 1.3 }, [393, 393]],
])('divides the width between names and preview on %s', (_where, screen, widths) => {
  const columns = browserColumns({ width: 393, height: 852, fontScale: 1, ...screen })
  expect([columns.nameWidth, columns.previewWidth]).toEqual(widths)
})
