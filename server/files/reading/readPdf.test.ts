import { expect, test } from 'vitest'
import { readPdf } from './readPdf'
import { pdfOf } from './testFiles'

test('also returns where a page without text begins', async () => {
  const pdf = new Uint8Array(pdfOf({ text: 'Soup', scan: 'Stew' }))
  expect(await readPdf(pdf, 0)).toEqual({ words: 'Soup', pages: [0, 6] })
})
