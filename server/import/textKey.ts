import { createHash } from 'node:crypto'

type Texts = { title: string | null; content: string }

/** Numbers of items, the colours of highlights, and where links lead, which may stand elsewhere. */
const MARKS = /\d{1,9}[.)]|==\{\w+\}|\]\([^()]*\)/g
const SIGNS = /[^\p{L}\p{N}]+/gu

/** The same for notes with the same title and words, however many spaces stand around them. */
export function textKey({ title, content }: Texts): string {
  const hash = createHash('sha256').update(title?.trim() ?? '')
  return hash.update('\0').update(content.trim()).digest('base64url')
}

/** The same also for "_sun_" and "*sun*". But "1.5" and "15" have one as well: the texts must decide. */
export function wordsKey({ title, content }: Texts): string {
  return textKey({ title, content: content.replace(MARKS, '').replace(SIGNS, '') })
}
