import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { createCanvas, type Image, loadImage } from '@napi-rs/canvas'
import { createWorker, OEM, type Worker } from 'tesseract.js'
import type { FileReading } from './fileReading'

/** Larger pictures aren't read. No phone takes photos this large. */
const MAX_PIXELS = 250_000_000
/** Larger pictures are scaled down to this size, which is enough for a page of small print. */
const MAX_SCALED_PIXELS = 8_000_000
// How certain the text recognition must be, in percent. It sometimes mistakes leaves or tiles in a photo for a word,
// but hardly ever for a whole line.
const MIN_LINE_CONFIDENCE = 60
const MIN_WORD_CONFIDENCE = 50
/** A picture with at least this many uncertain words is probably handwritten, and not just a noisy photo. */
const MIN_HANDWRITTEN_WORDS = 10

const LANGUAGE_DATA = '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz'

let reader: Promise<Worker> | undefined

export async function readPicture(picture: Uint8Array): Promise<FileReading> {
  reader ??= createWorker('eng', OEM.LSTM_ONLY, {
    // Without this path, the data would be downloaded from the internet into the working folder.
    langPath: dirname(fileURLToPath(import.meta.resolve(LANGUAGE_DATA))),
    cacheMethod: 'none',
    // The default handler throws errors a second time, outside of any try block.
    errorHandler: () => {},
  })
  const loaded = await loadImage(picture)
  if (loaded.width * loaded.height > MAX_PIXELS) {
    return { problem: 'This picture is too large for Fendles to read.' }
  }
  const { data } = await (await reader).recognize(readablePicture(loaded), {}, { blocks: true })
  const lines = (data.blocks ?? [])
    .flatMap(({ paragraphs }) => paragraphs)
    .flatMap((paragraph) => paragraph.lines)
  const words = lines
    .filter(({ confidence }) => confidence >= MIN_LINE_CONFIDENCE)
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

function readablePicture(image: Image): Buffer {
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
