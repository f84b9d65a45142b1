import { createHash } from 'node:crypto'

type Texts = { title: string | null; content: string }

/** The number before an item, the colour of a highlight, and all that is no letter or digit. */
const SIGNS = /^[\s>]*\d+[.)]|==\{\w+\}|[^\p{L}\p{N}]+/gmu

/** The same for notes with the same title and words, however many spaces stand around them. */
export function textKey({ title, content }: Texts): string {
  const hash = createHash('sha256').update(title?.trim() ?? '')
  return hash.update('\0').update(content.trim()).digest('base64url')
}

/** The same also for "_sun_" and "*sun*". But "1.5" and "15" have one as well: the texts must decide. */
export function wordsKey({ title, content }: Texts): string {
  return textKey({ title, content: content.replace(SIGNS, '') })
}
