import { expect, test } from 'vitest'
import { readPdf } from './readPdf'
import { pdfOf } from './testFiles'

test('returns where each page begins, including scanned pages that aren’t read', async () => {
  const pdf = new Uint8Array(pdfOf({ text: 'Soup', scan: 'Stew' }))
  expect(await readPdf(pdf, 0)).toEqual({ words: 'Soup', pages: [0, 6] })
})
