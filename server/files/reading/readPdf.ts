import { extractText, getDocumentProxy, renderPageAsImage } from 'unpdf'
import { MAX_FILE_TEXT_LENGTH, READING_MS } from './fileReading'
import { readPicture } from './readPicture'

const MAX_PAGES = 500
/** Scanned pages are slow: each takes a hundred times as long as a page with text. Any further ones are skipped. */
const MAX_SCANS = 20
/** Wide enough to recognize small print. */
const SCAN_WIDTH = 1700
const BETWEEN_PAGES = '\n\n'

/**
 * Extracts the text of a PDF. Pages without text may be scans, so up to `maxScans` of them are read
 * as pictures.
 */
export async function readPdf(bytes: Uint8Array, maxScans = MAX_SCANS) {
  const end = performance.now() + READING_MS
  // Hides warnings about malformed files.
  const pdf = await getDocumentProxy(bytes, { verbosity: 0 })
  const pageStarts: number[] = []
  let words = ''
  let scans = 0
  for (let number = 1; number <= Math.min(pdf.numPages, MAX_PAGES); number++) {
    if (words.length > MAX_FILE_TEXT_LENGTH || performance.now() > end) break
    const extracted = await extractText(pdf, { pages: [number] })
    let page = extracted.text.join('\n').trim()
    if (page === '' && scans < maxScans) {
      scans++
      page = await textOfScan(pdf, number)
    }
    const before = words === '' ? '' : words + BETWEEN_PAGES
    pageStarts.push(before.length)
    if (page !== '') words = before + page
  }
  return { words, pages: pageStarts }
}

type Pdf = Awaited<ReturnType<typeof getDocumentProxy>>

async function textOfScan(pdf: Pdf, number: number): Promise<string> {
  const canvasImport = () => import('@napi-rs/canvas')
  try {
    const scan = await renderPageAsImage(pdf, number, { width: SCAN_WIDTH, canvasImport })
    const reading = await readPicture(scan)
    return 'words' in reading ? reading.words : ''
  } catch {
    // If one page can't be drawn, the text of the others is still used.
    return ''
  }
}
