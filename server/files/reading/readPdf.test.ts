import { expect, test, vi } from 'vitest'
import { STEP_MS } from './fileReading'
import { mendLetters } from './mendText'
import { readPdf } from './readPdf'
import { annotatedPdf, drawnPdf, oldLatexPdf, pdfOf } from './testFiles'

test('returns where each page begins, including scanned pages that aren’t read', async () => {
  const pdf = new Uint8Array(pdfOf({ text: 'Soup', scan: 'Stew' }))
  expect(await readPdf(pdf, { skipsScans: true })).toEqual({
    words: 'Soup',
    pages: [0, 6],
    hasMore: false,
  })
})

test('reads a long document in steps', async () => {
  const pdf = pdfOf({ text: 'Lease for the boathouse', scan: 'Straße zum Hafen' })
  const time = vi
    .spyOn(performance, 'now')
    .mockReturnValueOnce(0)
    .mockReturnValue(2 * STEP_MS)
  const { words, pages = [], hasMore, unread } = await readPdf(new Uint8Array(pdf))
  time.mockRestore()
  expect({ hasMore, unread }).toEqual({ hasMore: true, unread: 'Fendles has read 1 of 2 pages.' })
  expect(await readPdf(new Uint8Array(pdf), { before: { words, pages } })).toEqual({
    words: 'Lease for the boathouse\n\nStraße zum Hafen',
    pages: [0, 25],
    hasMore: false,
  })
})

test('reads the answers in a form and the comments on a page', async () => {
  const pdf = annotatedPdf([
    '/Subtype /Widget /FT /Tx /T (name) /V (Ann Lee)',
    '/Subtype /Widget /FT /Tx /T (code) /V (Secret) /Ff 8192',
    '/Subtype /Widget /FT /Ch /T (town) /V (r) /Opt [[(o) (Oslo)] [(r) (Rome)]]',
    '/Subtype /Widget /FT /Tx /T (old) /V (Hidden) /F 2',
    '/Subtype /FreeText /Contents (Ask again) /DA (/Helv 9 Tf)',
    '/Subtype /Link /Contents (A link)',
  ])
  const { words } = await readPdf(new Uint8Array(pdf), { skipsScans: true })
  expect(words).toBe('Ask again\nAnn Lee\nRome')
})

test('reads list items below their heading although the PDF stores them last, and columns one by one', async () => {
  const pdf = drawnPdf([
    { words: 'Notes on demand, supply and their elasticity', x: 40, y: 20 },
    { words: 'A', x: 40, y: 50 },
    { words: 'B', x: 40, y: 110 },
    { words: 'Right column', x: 200, y: 50 },
    { words: 'below a gap', x: 200, y: 80 },
    { words: 'Akerlof', x: 70, y: 70 },
    { words: 'Arrow', x: 70, y: 84 },
  ])
  const { words } = await readPdf(new Uint8Array(pdf), { skipsScans: true })
  expect(words).toBe(`Notes on demand, supply and their elasticity
A
Akerlof
Arrow
B
Right column
below a gap`)
})

test('reads columns from left to right although the page number is stored first', async () => {
  const pdf = drawnPdf([
    { words: 'Journal of sleep, and of dreams too', x: 40, y: 20 },
    { words: '101', x: 200, y: 140 },
    { words: 'Dreams', x: 40, y: 50 },
    { words: 'end.', x: 40, y: 70 },
    { words: 'Their daugh-', x: 180, y: 50 },
    { words: 'ters', x: 180, y: 70 },
  ])
  const { words } = await readPdf(new Uint8Array(pdf), { skipsScans: true })
  expect(words).toMatch(/Dreams\nend\.\nTheir daughters$/)
})

test('reads a line from left to right although the PDF stores its end first', async () => {
  const pdf = drawnPdf([
    { words: '992288600', x: 200, y: 20 },
    { words: 'Invoice', x: 40, y: 20 },
  ])
  const { words } = await readPdf(new Uint8Array(pdf), { skipsScans: true })
  expect(words).toBe('Invoice 992288600')
})

test.each([
  ['[(supp) -1000 (ort) -12000 (group)]', 'support group'],
  // Letters without names. The page is read as a picture instead.
  ['[(\\001\\002\\003\\004!\\005\\006)]', ''],
])('reads the old LaTeX text %s as “%s”', async (text, words) => {
  const pdf = new Uint8Array(oldLatexPdf(text))
  expect(await readPdf(pdf, { skipsScans: true })).toMatchObject({ words })
})

test('reads ligatures by the names that the font gives them', async () => {
  const pdf = new Uint8Array(oldLatexPdf('[(informa\\001on se\\002ng)]', '1 /t_i /t_t_i'))
  expect(await readPdf(pdf, { skipsScans: true })).toMatchObject({ words: 'information setting' })
})

test.each([1, 2, 3])(
  'reads lines turned by %d quarters in the order in which they are stored',
  async (quarters) => {
    const lines = [
      { words: 'Price', x: 0, y: 0 },
      { words: 'Demand', x: 60, y: 0 },
      { words: 'low', x: 20, y: 30 },
      { words: 'high', x: 60, y: 30 },
    ]
    const { words } = await readPdf(new Uint8Array(drawnPdf(lines, quarters)), { skipsScans: true })
    expect(words.split(/\s+/)).toEqual(['Price', 'Demand', 'low', 'high'])
  },
)

test.each([
  ['narco-\nlepsy, and dreams', 'narcolepsy,\nand dreams'],
  ['Brücken-\nspannung', 'Brückenspannung'],
  ['well-\nbeing, also well-being', 'well-being,\nalso well-being'],
  ['Vor-\nund Nachteile', 'Vor-\nund Nachteile'],
  ['S´erie d’alg`ebre, Garc´ıa', 'Série d’algèbre, García'],
  ['W A V E S\nR o l f B e r g\nfrom A to B', 'WAVES\nRolf Berg\nfrom A to B'],
  ['Type `make` in ˜projects', 'Type `make` in ˜projects'],
])('reads “%s” as people would search for it', async (text, words) => {
  const pdf = new Uint8Array(pdfOf({ text, scan: '' }))
  expect(await readPdf(pdf, { skipsScans: true })).toMatchObject({ words })
})

test('reads ligatures of LaTeX fonts that don’t name their letters, but leaves out nameless signs', () => {
  const text = 'Di\u001berenzen au\u001dösen, gröÿer,\n\u001cnden \u001d \u0004(Z\u001epZ)'
  expect(mendLetters(text)).toBe('Differenzen auflösen, größer,\nfinden  (ZpZ)')
  expect(mendLetters('Ysaÿe')).toBe('Ysaÿe')
})

test('reads the bullets and arrows of slides, and leaves out other signs of symbol fonts', () => {
  const text = 'Agenda\n\uf0a7 Types\n\uf0a8A \uf0e0 B\n\uf8eb\uf8ec\n\uf8ec1 0\uf8f7'
  expect(mendLetters(text)).toBe('Agenda\n• Types\n• A → B\n1 0')
})
