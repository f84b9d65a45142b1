import { copyFileSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { decodeHeic } from '@fendles/core/files/decodeHeic'
import { type Canvas, createCanvas, type Image, ImageData, loadImage } from '@napi-rs/canvas'
import { createWorker, type Line, OEM, PSM, type Worker } from 'tesseract.js'
import type { FileReading } from './fileReading'
import { joinSplitWords } from './mendText'

/** Larger pictures aren't read. No phone takes photos this large. */
const MAX_PIXELS = 250_000_000
/** Larger pictures are scaled down to this size, which is enough for a page of small print. */
const MAX_SCALED_PIXELS = 8_000_000
// How certain the text recognition must be, in percent. It sometimes mistakes leaves or tiles in a photo for short words,
// but hardly ever for a longer word.
const MIN_LINE_CONFIDENCE = 60
const MIN_LINE_CONFIDENCE_WITHOUT_LONG_WORD = 75
const MIN_LONG_WORD_CONFIDENCE = 80
const MIN_WORD_CONFIDENCE = 50
/** A picture with at least this many uncertain words is probably handwritten, and not just a noisy photo. */
const MIN_HANDWRITTEN_WORDS = 10
/** On a page with fewer words, some may have been mistaken for drawings. */
const MIN_PAGE_WORDS = 60

/** A way to look at a picture. */
type View = { layout: PSM; turn: number }

/** Finds most words, but reads across columns. */
const AS_BLOCK: View = { layout: PSM.SINGLE_BLOCK, turn: 0 }
/** Also turns a page that lies on its side, but can't tell its top from its bottom, and misses short texts. */
const IN_COLUMNS: View = { layout: PSM.AUTO, turn: 0 }
const UPSIDE_DOWN: View = { layout: PSM.AUTO, turn: Math.PI }

/** Together, they have the letters of most languages in Latin script. Each further one makes reading slower. */
const LANGUAGES = ['eng', 'deu', 'fra']

let reader: Promise<Worker> | undefined

export async function readPicture(picture: Uint8Array): Promise<FileReading> {
  const loaded = await loadPicture(picture)
  if (loaded.width * loaded.height > MAX_PIXELS) {
    return { problem: 'This picture is too large for Fendles to read.' }
  }
  const { words, wordCount } = await readInViews(
    loaded,
    [AS_BLOCK, IN_COLUMNS, UPSIDE_DOWN],
    (found) => isCertain(found) || found.wordCount < MIN_HANDWRITTEN_WORDS,
  )
  // Text without three letters or digits in a row is probably a pattern.
  if (/[\p{L}\p{N}]{3}/u.test(words)) return { words }
  if (wordCount < MIN_HANDWRITTEN_WORDS) return { words: '' }
  return {
    problem: 'Fendles can’t make out the words in this picture. It can’t read handwriting.',
  }
}

/** Reads the scanned pages of one document. They usually lie the same way, so the view that showed most comes first. */
export function createScanReader(): (page: Uint8Array) => Promise<string> {
  let views = [IN_COLUMNS, UPSIDE_DOWN, AS_BLOCK]
  return async (page) => {
    const isRead = (found: Recognized) => isCertain(found) && found.wordCount >= MIN_PAGE_WORDS
    const best = await readInViews(await loadPicture(page), views, isRead)
    if (isRead(best)) views = [best.view, ...views.filter((view) => view !== best.view)]
    return best.words
  }
}

/** Tries one view after the other until `isEnough`, and returns the one with most words. */
async function readInViews(
  picture: Image | Canvas,
  views: readonly View[],
  isEnough: (found: Recognized) => boolean,
): Promise<Recognized> {
  reader ??= startReader()
  const readings: Recognized[] = []
  for (const view of views) {
    const found = await recognize(await reader, picture, view)
    readings.push(found)
    if (isEnough(found)) break
  }
  return readings.reduce((best, one) => (one.words.length > best.words.length ? one : best))
}

const isCertain = ({ confidence }: Recognized) => confidence >= MIN_LINE_CONFIDENCE

type Recognized = {
  view: View
  words: string
  /** Counts everything that looks like a word, even if it can't be made out. */
  wordCount: number
  /** The average for all words, in percent. */
  confidence: number
}

async function recognize(worker: Worker, picture: Image | Canvas, view: View): Promise<Recognized> {
  await worker.setParameters({ tessedit_pageseg_mode: view.layout })
  const image = readablePicture(picture, view.turn)
  const { data } = await worker.recognize(image, {}, { blocks: true })
  const lines = (data.blocks ?? [])
    .flatMap(({ paragraphs }) => paragraphs)
    .flatMap((paragraph) => paragraph.lines)
  const words = lines
    .filter(isText)
    .map((line) => line.words.filter(({ confidence }) => confidence >= MIN_WORD_CONFIDENCE))
    .map((line) => line.map(({ text }) => text).join(' '))
    .filter((line) => /[\p{L}\p{N}]{2}/u.test(line))
    .join('\n')
  const found = lines.flatMap((line) => line.words).filter(({ text }) => /^\p{L}{3,}$/u.test(text))
  return {
    view,
    words: joinSplitWords(words),
    wordCount: found.length,
    confidence: data.confidence,
  }
}

/** The canvas package can't read HEIC, the format of iPhones. */
async function loadPicture(picture: Uint8Array): Promise<Image | Canvas> {
  try {
    return await loadImage(picture)
  } catch {
    const { default: libheif } = await import('libheif-js/wasm-bundle.js')
    const { data, width, height } = await decodeHeic(libheif, picture)
    const canvas = createCanvas(width, height)
    canvas.getContext('2d').putImageData(new ImageData(data, width, height), 0, 0)
    return canvas
  }
}

function isText({ confidence, words }: Line): boolean {
  if (confidence >= MIN_LINE_CONFIDENCE_WITHOUT_LONG_WORD) return true
  const hasLongWord = words.some(
    (word) => word.confidence >= MIN_LONG_WORD_CONFIDENCE && /[\p{L}\p{N}]{3}/u.test(word.text),
  )
  return confidence >= MIN_LINE_CONFIDENCE && hasLongWord
}

async function startReader(): Promise<Worker> {
  // The library expects the data of all languages in one folder. Without it, it would download them.
  const folder = mkdtempSync(join(tmpdir(), 'fendles-languages-'))
  try {
    for (const code of LANGUAGES) {
      const file = `${code}.traineddata.gz`
      const data = import.meta.resolve(`@tesseract.js-data/${code}/4.0.0_best_int/${file}`)
      copyFileSync(fileURLToPath(data), join(folder, file))
    }
    const worker = await createWorker(LANGUAGES, OEM.LSTM_ONLY, {
      langPath: folder,
      cacheMethod: 'none',
      // The default handler throws errors a second time, outside of any try block.
      errorHandler: () => {},
    })
    // Without this, it prints a line for each page.
    await worker.setParameters({ debug_file: '/dev/null' })
    return worker
  } finally {
    rmSync(folder, { recursive: true })
  }
}

function readablePicture(image: Image | Canvas, turn: number): Buffer {
  const room = Math.sqrt(MAX_SCALED_PIXELS / (image.width * image.height))
  // The text of small screenshots is recognized much better at twice the size.
  const scale = room > 2 ? 2 : Math.min(1, room)
  const canvas = createCanvas(Math.ceil(image.width * scale), Math.ceil(image.height * scale))
  const context = canvas.getContext('2d')
  // Without this, black letters on a transparent background would be drawn on black.
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.translate(canvas.width / 2, canvas.height / 2)
  context.rotate(turn)
  context.drawImage(image, -canvas.width / 2, -canvas.height / 2, canvas.width, canvas.height)
  return canvas.toBuffer('image/png')
}
