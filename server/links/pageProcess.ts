import { answerServer } from '../apart/answerServer'
import type { Fetched } from './fetchPublic'
import { type LinkReading, PDF_TYPE } from './linkReading'
import { readFetched } from './readFetched'

// People do save pages with a table of 5 MB. Reading one takes 8 seconds and most of `maxBytes`.
answerServer(read, { maxBytes: 1024 ** 3, maxSeconds: 20 })

async function read(fetched: Fetched): Promise<LinkReading> {
  if (!PDF_TYPE.test(fetched.type)) return readFetched(fetched)
  // Loaded on demand, because few links lead to a PDF and its parser loads slowly.
  const { readPdf } = await import('../files/reading/readPdf')
  const { titleOfPdf } = await import('./pdfTitle')
  const pdf = await readPdf(new Uint8Array(fetched.bytes), { skipsScans: true }).catch(() => null)
  if (!pdf?.words) return readFetched(fetched)
  const reading = readFetched({
    ...fetched,
    type: 'text/plain; charset=utf-8',
    bytes: Buffer.from(pdf.words),
  })
  const title = await titleOfPdf(new Uint8Array(fetched.bytes))
  return reading.ok && title ? { ...reading, page: { ...reading.page, title } } : reading
}
