import { withoutTrailing } from '../ids/withoutTrailing'

/** Encyclopedia addresses often end in a pair of parentheses of their own. */
const FIRST_ADDRESS = /https?:\/\/(?:[^\s<>()"']|\([^\s<>()"']*\))+/i

/** The link a note was saved from, or else the first one in its text. */
export function linkForItem(note: {
  sourceUrl?: string | null
  content?: string | null
}): string | null {
  const sourceUrl = note.sourceUrl?.trim()
  if (sourceUrl) return sourceUrl
  const found = FIRST_ADDRESS.exec(note.content ?? '')?.[0]
  // The full stop of "See https://example.com." belongs to the sentence.
  return found === undefined ? null : withoutTrailing(found, '.,;:!?')
}
