import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { createCanvas, type Image, loadImage } from '@napi-rs/canvas'
import { createWorker, OEM, type Worker } from 'tesseract.js'
import type { FileReading } from './fileReading'

/** More than any phone's camera takes. */
const MAX_PIXELS = 250_000_000
/** Enough for a page of small print. */
const PAGE_PIXELS = 8_000_000
// In percent. Leaves and tiles look like letters too, but hardly ever like a whole line of them.
const SURE_LINE = 60
const SURE_WORD = 50
/** So many unclear words are more than the noise of a photo. */
const HANDWRITTEN_WORDS = 10

const LANGUAGE_DATA = '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz'

let reader: Promise<Worker> | undefined

/** The words in a photo, a screenshot or a scan. */
export async function readPicture(picture: Uint8Array): Promise<FileReading> {
  reader ??= createWorker('eng', OEM.LSTM_ONLY, {
    // Without them the data would be fetched from the internet, and kept in the working folder.
    langPath: dirname(fileURLToPath(import.meta.resolve(LANGUAGE_DATA))),
    cacheMethod: 'none',
    // Otherwise a failure is thrown twice, the second time where nobody can catch it.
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
    .filter(({ confidence }) => confidence >= SURE_LINE)
    .map((line) => line.words.filter(({ confidence }) => confidence >= SURE_WORD))
    .map((line) => line.map(({ text }) => text).join(' '))
    .filter((line) => /[\p{L}\p{N}]{2}/u.test(line))
    .join('\n')
  // A few signs are a pattern, or a page that lies on its side.
  if (/[\p{L}\p{N}]{3}/u.test(words)) return { words }
  const seen = lines.flatMap((line) => line.words).filter(({ text }) => /^\p{L}{3,}$/u.test(text))
  if (seen.length < HANDWRITTEN_WORDS) return { words: '' }
  return {
    problem: 'Fendles can’t make out the words in this picture. It can’t read handwriting.',
  }
}

/** Draws it anew, so that the reader gets one format, at the size at which it reads best. */
function readablePicture(image: Image): Buffer {
  const room = Math.sqrt(PAGE_PIXELS / (image.width * image.height))
  // The letters of small screenshots are read far better at twice their size.
  const scale = room > 2 ? 2 : Math.min(1, room)
  const canvas = createCanvas(Math.ceil(image.width * scale), Math.ceil(image.height * scale))
  const context = canvas.getContext('2d')
  // Black letters on nothing would otherwise stand on black.
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas.toBuffer('image/png')
}
