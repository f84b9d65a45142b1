import { copyFileSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { decodeHeic } from '@fendles/core/files/decodeHeic'
import { type Canvas, createCanvas, type Image, ImageData, loadImage } from '@napi-rs/canvas'
import { createWorker, type Line, OEM, type Worker } from 'tesseract.js'
import type { FileReading } from './fileReading'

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

/** Together, they have the letters of most languages in Latin script. Each further one makes reading slower. */
const LANGUAGES = ['eng', 'deu', 'fra']

let reader: Promise<Worker> | undefined

export async function readPicture(picture: Uint8Array): Promise<FileReading> {
  reader ??= startReader()
  const loaded = await loadPicture(picture)
  if (loaded.width * loaded.height > MAX_PIXELS) {
    return { problem: 'This picture is too large for Fendles to read.' }
  }
  const { data } = await (await reader).recognize(readablePicture(loaded), {}, { blocks: true })
  const lines = (data.blocks ?? [])
    .flatMap(({ paragraphs }) => paragraphs)
    .flatMap((paragraph) => paragraph.lines)
  const words = lines
    .filter(isText)
    .map((line) => line.words.filter(({ confidence }) => confidence >= MIN_WORD_CONFIDENCE))
    .map((line) => line.map(({ text }) => text).join(' '))
    .filter((line) => /[\p{L}\p{N}]{2}/u.test(line))
    .join('\n')
  // Text without three letters or digits in a row is probably a pattern, or a page that was photographed sideways.
  if (/[\p{L}\p{N}]{3}/u.test(words)) return { words }
  const uncertain = lines
    .flatMap((line) => line.words)
    .filter(({ text }) => /^\p{L}{3,}$/u.test(text))
  if (uncertain.length < MIN_HANDWRITTEN_WORDS) return { words: '' }
  return {
    problem: 'Fendles can’t make out the words in this picture. It can’t read handwriting.',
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
    return await createWorker(LANGUAGES, OEM.LSTM_ONLY, {
      langPath: folder,
      cacheMethod: 'none',
      // The default handler throws errors a second time, outside of any try block.
      errorHandler: () => {},
    })
  } finally {
    rmSync(folder, { recursive: true })
  }
}

function readablePicture(image: Image | Canvas): Buffer {
  const room = Math.sqrt(MAX_SCALED_PIXELS / (image.width * image.height))
  // The text of small screenshots is recognized much better at twice the size.
  const scale = room > 2 ? 2 : Math.min(1, room)
  const canvas = createCanvas(Math.ceil(image.width * scale), Math.ceil(image.height * scale))
  const context = canvas.getContext('2d')
  // Without this, black letters on a transparent background would be drawn on black.
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas.toBuffer('image/png')
}
