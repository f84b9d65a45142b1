import { createHash } from 'node:crypto'

type Texts = { title: string | null; content: string }

/** List numbers, highlight colours and link targets, which can differ between two versions of a note. */
const MARKS = /\d{1,9}[.)]|==\{\w+\}|\]\([^()]*\)/g
const NOT_LETTERS_OR_DIGITS = /[^\p{L}\p{N}]+/gu

/** A key that is equal for notes with the same title and text, ignoring spaces around them. */
export function textKey({ title, content }: Texts): string {
  const hash = createHash('sha256').update(title?.trim() ?? '')
  return hash.update('\0').update(content.trim()).digest('base64url')
}

/**
 * A key that also ignores markup, such as "_sun_" and "*sun*". Because "1.5" and "15" get the same key too, the texts
 * must still be compared.
 */
export function wordsKey({ title, content }: Texts): string {
  return textKey({ title, content: content.replace(MARKS, '').replace(NOT_LETTERS_OR_DIGITS, '') })
}
