import { cutText } from './cutText'

const SENTENCES = /^.*(?:[.!?…]\s|[。！？])/su
const WORDS = /^.*\s/su

/** Splits a text into pieces of at most `length` characters, after a sentence or at least a word where possible. */
export function* splitText(text: string, length: number): Generator<string> {
  let rest = text
  while (rest.length > length) {
    const beginning = cutText(rest, length)
    const [piece] = SENTENCES.exec(beginning) ?? WORDS.exec(beginning) ?? [beginning]
    yield piece.trim()
    rest = rest.slice(piece.length).trimStart()
  }
  yield rest
}
