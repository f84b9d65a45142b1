import { getDocumentProxy, renderPageAsImage } from 'unpdf'
import { type FileText, MAX_FILE_TEXT_LENGTH, type ReadPages, STEP_MS } from './fileReading'
import { hasNamelessLetters, joinSplitWords, mendLetters } from './mendText'
import { linesInReadingOrder } from './readingOrder'
import { createScanReader } from './readPicture'
import { typedInPage, xfaWords } from './typedInPdf'

const MAX_PAGES = 3000
/** Wide enough to recognize small print. A page in landscape format often shows two pages of a book. */
const SCAN_WIDTH = { portrait: 1700, landscape: 2400 }
const BETWEEN_PAGES = '\n\n'

type Options = {
  before?: ReadPages
  /** Scanned pages are slow: each takes a hundred times as long as a page with text. */
  skipsScans?: boolean
}

/**
 * Extracts the text of a PDF, from the page after those in `before` until the step's time is over. Pages without text
 * may be scans, so they are read as pictures.
 */
export async function readPdf(
  bytes: Uint8Array,
  { before = { words: '', pages: [] }, skipsScans = false }: Options = {},
): Promise<FileText> {
  const end = performance.now() + STEP_MS
  const pdf = await getDocumentProxy(bytes, {
    // Hides warnings about malformed files.
    verbosity: 0,
    enableXfa: true,
    // Includes the names of glyphs, which `textPieces` needs.
    fontExtraProperties: true,
  })
  const readScan = createScanReader()
  const pages = [...before.pages]
  let { words } = before
  const canReadMore = () =>
    pages.length < Math.min(pdf.numPages, MAX_PAGES) && words.length <= MAX_FILE_TEXT_LENGTH
  while (canReadMore()) {
    const number = pages.length + 1
    const { printed, typed } = await wordsOfPage(pdf, number)
    const isScan = printed === '' && !skipsScans
    const visible = isScan ? await textOfScan(pdf, number, readScan) : printed
    const others = typed.filter((text) => !visible.includes(text))
    const page = [visible, ...others].filter(Boolean).join('\n')
    const previous = words === '' ? '' : words + BETWEEN_PAGES
    pages.push(previous.length)
    if (page !== '') words = previous + page
    // Checked last, so that every step reads at least one page.
    if (performance.now() > end) break
  }
  const isWhole = pages.length === pdf.numPages
  const unread = isWhole ? undefined : `Fendles has read ${pages.length} of ${pdf.numPages} pages.`
  return { words, pages, hasMore: canReadMore(), unread }
}

type Pdf = Awaited<ReturnType<typeof getDocumentProxy>>

async function wordsOfPage(
  pdf: Pdf,
  number: number,
): Promise<{ printed: string; typed: string[] }> {
  const page = await pdf.getPage(number)
  if (pdf.isPureXfa) return { printed: await xfaWords(page), typed: [] }
  const text = (await linesInReadingOrder(page)).join('\n')
  // Such a page is then read as a picture.
  const printed = hasNamelessLetters(text) ? '' : joinSplitWords(mendLetters(text.trim()))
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
