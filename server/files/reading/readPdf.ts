import { getDocumentProxy, renderPageAsImage } from 'unpdf'
import { type FileText, MAX_FILE_TEXT_LENGTH, READING_MS } from './fileReading'
import { joinSpacedLetters, joinSplitWords, mendLetters } from './mendText'
import { linesInReadingOrder } from './readingOrder'
import { createScanReader } from './readPicture'
import { typedInPage, xfaWords } from './typedInPdf'

const MAX_PAGES = 3000
/** Scanned pages are slow: each takes a hundred times as long as a page with text. Any further ones are skipped. */
const MAX_SCANS = 20
/** Wide enough to recognize small print. A page in landscape format often shows two pages of a book. */
const SCAN_WIDTH = { portrait: 1700, landscape: 2400 }
const BETWEEN_PAGES = '\n\n'

/**
 * Extracts the text of a PDF. Pages without text may be scans, so up to `maxScans` of them are read
 * as pictures.
 */
export async function readPdf(bytes: Uint8Array, maxScans = MAX_SCANS): Promise<FileText> {
  const end = performance.now() + READING_MS
  // Hides warnings about malformed files.
  const pdf = await getDocumentProxy(bytes, { verbosity: 0, enableXfa: true })
  const readScan = createScanReader()
  const pageStarts: number[] = []
  const readPages: number[] = []
  let words = ''
  let scans = 0
  for (let number = 1; number <= Math.min(pdf.numPages, MAX_PAGES); number++) {
    if (words.length > MAX_FILE_TEXT_LENGTH || performance.now() > end) break
    const { printed, typed } = await wordsOfPage(pdf, number)
    let visible = printed
    if (visible !== '' || scans < maxScans) readPages.push(number)
    if (visible === '' && scans < maxScans) {
      scans++
      visible = await textOfScan(pdf, number, readScan)
    }
    const others = typed.filter((text) => !visible.includes(text))
    const page = [visible, ...others].filter(Boolean).join('\n')
    const before = words === '' ? '' : words + BETWEEN_PAGES
    pageStarts.push(before.length)
    if (page !== '') words = before + page
  }
  return { words, pages: pageStarts, unread: unreadPages(readPages, pdf.numPages) }
}

function unreadPages(read: readonly number[], all: number): string | undefined {
  if (read.length === all) return undefined
  const areFirst = read.at(-1) === read.length
  if (read.length === 1) return `Only ${areFirst ? 'the first' : 'one'} of ${all} pages was read.`
  return `Only ${areFirst ? 'the first ' : ''}${read.length} of ${all} pages were read.`
}

type Pdf = Awaited<ReturnType<typeof getDocumentProxy>>

async function wordsOfPage(
  pdf: Pdf,
  number: number,
): Promise<{ printed: string; typed: string[] }> {
  const page = await pdf.getPage(number)
  if (pdf.isPureXfa) return { printed: await xfaWords(page), typed: [] }
  const lines = await linesInReadingOrder(page)
  const text = lines.map((words) => words.map(joinSpacedLetters).join('')).join('\n')
  const printed = joinSplitWords(mendLetters(text.trim()))
  // The words of a page count even if its comments are damaged.
  return { printed, typed: await typedInPage(page).catch(() => []) }
}

async function textOfScan(
  pdf: Pdf,
  number: number,
  readScan: ReturnType<typeof createScanReader>,
): Promise<string> {
  const canvasImport = () => import('@napi-rs/canvas')
  try {
    const { width, height } = (await pdf.getPage(number)).getViewport({ scale: 1 })
    const scan = await renderPageAsImage(pdf, number, {
      width: width > height ? SCAN_WIDTH.landscape : SCAN_WIDTH.portrait,
      canvasImport,
    })
    return await readScan(scan)
  } catch {
    // If one page can't be drawn, the text of the others is still used.
    return ''
  }
}
