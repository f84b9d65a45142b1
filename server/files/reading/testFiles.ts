import { fileURLToPath } from 'node:url'
import { crc32, deflateSync } from 'node:zlib'
import {
  type Canvas,
  createCanvas,
  GlobalFonts,
  PDFDocument,
  type SKRSContext2D,
} from '@napi-rs/canvas'

// Use a bundled font, because machines have different ones.
const FONT = 'pdfjs-dist/standard_fonts/LiberationSans-Regular.ttf'
GlobalFonts.registerFromPath(fileURLToPath(import.meta.resolve(FONT)), 'Test')

const WIDTH = 800
const HEIGHT = 200

export const pictureOf = (text: string): Buffer => drawText(text).toBuffer('image/png')

/** A page with columns that repeat a line each, turned clockwise by so many quarters. */
export function turnedPage(
  columns: string[],
  { lines, quarters }: { lines: number; quarters: number },
): Buffer {
  const side = 1000
  const canvas = createCanvas(side, side)
  const context = canvas.getContext('2d')
  context.fillStyle = 'white'
  context.fillRect(0, 0, side, side)
  context.translate(side / 2, side / 2)
  context.rotate((quarters * Math.PI) / 2)
  context.fillStyle = 'black'
  context.font = '32px Test'
  for (const [column, words] of columns.entries()) {
    for (let line = 0; line < lines; line++) {
      context.fillText(words, 500 * column - 460, 44 * line - 300)
    }
  }
  return canvas.toBuffer('image/png')
}

function drawText(text: string): Canvas {
  const canvas = createCanvas(WIDTH, HEIGHT)
  const context = canvas.getContext('2d')
  context.fillStyle = 'white'
  context.fillRect(0, 0, WIDTH, HEIGHT)
  context.fillStyle = 'black'
  context.font = '32px Test'
  context.fillText(text, 40, 100)
  return canvas
}

/** A PDF with two pages. The second is a picture, so only text recognition can read it. */
export function pdfOf({ text, scan }: { text: string; scan: string }): Buffer {
  const pdf = new PDFDocument()
  const written = pdf.beginPage(WIDTH, HEIGHT)
  written.font = '32px Test'
  for (const [line, words] of text.split('\n').entries()) {
    written.fillText(words, 40, 100 + 40 * line)
  }
  pdf.endPage()
  const drawn = pdf.beginPage(WIDTH, HEIGHT) as SKRSContext2D
  drawn.drawImage(drawText(scan), 0, 0)
  pdf.endPage()
  return pdf.close()
}

/** The first page of a paper. The server it comes from has printed `stamp` at its side. */
export function paperPdf({ title, stamp }: { title: string[]; stamp: string }): Buffer {
  const pdf = new PDFDocument()
  const page = pdf.beginPage(WIDTH, WIDTH)
  page.font = '10px Test'
  page.fillText('Journal of Cells', 100, 50)
  page.font = '20px Test'
  for (const [line, words] of title.entries()) page.fillText(words, 100, 100 + 25 * line)
  page.font = '10px Test'
  page.fillText('Every cell is full of water.', 100, 200)
  page.rotate(-Math.PI / 2)
  page.font = '30px Test'
  page.fillText(stamp, -600, 50)
  pdf.endPage()
  return pdf.close()
}

/** A PDF with one page, which stores its words in the given order. They are turned clockwise by so many quarters. */
export function drawnPdf(texts: { words: string; x: number; y: number }[], quarters = 0): Buffer {
  const pdf = new PDFDocument()
  const page = pdf.beginPage(WIDTH, WIDTH)
  page.font = '10px Test'
  page.translate(WIDTH / 2, WIDTH / 2)
  page.rotate((quarters * Math.PI) / 2)
  for (const { words, x, y } of texts) page.fillText(words, x, y)
  pdf.endPage()
  return pdf.close()
}

/** A PDF with one empty page. `annotations` are answers in a form or comments, written as PDF objects. */
export function annotatedPdf(annotations: string[]): Buffer {
  const place = '/Type /Annot /Rect [9 9 99 99]'
  return Buffer.from(`%PDF-1.5
1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj
2 0 obj << /Type /Pages /Kids [3 0 R] /Count 1 >> endobj
3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200]
  /Annots [${annotations.map((one) => `<< ${place} ${one} >>`).join('\n')}] >> endobj
trailer << /Size 4 /Root 1 0 R >>
%%EOF`)
}

/** A page whose font draws each letter as a picture, as in LaTeX files from before 2005. `names` are those of its glyphs. */
export function oldLatexPdf(text: string, names = ''): Buffer {
  const drawing = `BT /F 1 Tf 0.24 0 0 0.24 20 100 Tm ${text} TJ ET`
  return Buffer.from(`%PDF-1.5
1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj
2 0 obj << /Type /Pages /Kids [3 0 R] /Count 1 >> endobj
3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] /Contents 4 0 R
  /Resources << /Font << /F 5 0 R >> >> >> endobj
4 0 obj << /Length ${drawing.length} >> stream
${drawing}
endstream endobj
5 0 obj << /Type /Font /Subtype /Type3 /FontBBox [0 0 40 40] /FontMatrix [1 0 0 1 0 0]
  /CharProcs << >> /Encoding << /BaseEncoding /WinAnsiEncoding /Differences [${names}] >> /FirstChar 0 /LastChar 127
  /Widths [${'20 '.repeat(128)}] >> endobj
trailer << /Size 6 /Root 1 0 R >>
%%EOF`)
}

export function lockedPdf(): Buffer {
  const key = `<${'ab'.repeat(32)}>`
  return Buffer.from(`%PDF-1.5
1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj
2 0 obj << /Type /Pages /Kids [] /Count 0 >> endobj
3 0 obj << /Filter /Standard /V 1 /R 2 /O ${key} /U ${key} /P -4 >> endobj
trailer << /Size 4 /Root 1 0 R /Encrypt 3 0 R /ID [${key} ${key}] >>
%%EOF`)
}

/** A small file that takes gigabytes of memory when it is decoded. */
export function hugePicture(): Buffer {
  const side = 28_000
  const size = Buffer.alloc(13)
  size.writeUInt32BE(side, 0)
  size.writeUInt32BE(side, 4)
  size.writeUInt8(1, 8)
  const pixels = deflateSync(Buffer.alloc((side / 8 + 1) * side))
  const parts = [pngPart('IHDR', size), pngPart('IDAT', pixels), pngPart('IEND', Buffer.alloc(0))]
  return Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), ...parts])
}

function pngPart(name: string, content: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(name), content])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(content.length)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}
