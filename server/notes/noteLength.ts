import { NOTE_PUSH_CONTENT_MAX_LENGTH, NOTE_PUSH_TITLE_MAX_LENGTH } from '@fendles/core/ids/limits'

/**
 * Everybody waits while a note is written, and that goes by its bytes. Characters of Chinese have
 * three each, so fewer of them fit.
 */
const MAX_BYTES = NOTE_PUSH_CONTENT_MAX_LENGTH
const MAX_BYTES_PER_CHARACTER = 3

const LIMIT = NOTE_PUSH_CONTENT_MAX_LENGTH.toLocaleString('en')
const NOTE_TOO_LONG = `A note can have up to ${LIMIT} characters, or fewer in scripts such as Chinese.`

const TITLE_TOO_LONG =
  'This title is too long. Keep all the words by moving some into the note before saving.'

type Texts<Text> = { title: Text; body: Text }

/**
 * What to tell a person whose note gets too long, or null. `before` has the lengths that it had: a note
 * from before a limit can still get shorter, and change elsewhere.
 */
export function lengthProblem(
  { title, body }: Texts<string>,
  before: Texts<number> = { title: 0, body: 0 },
): string | null {
  if (title.length > Math.max(before.title, NOTE_PUSH_TITLE_MAX_LENGTH)) return TITLE_TOO_LONG
  // Most notes are so short that nobody has to count.
  const isLong = body.length > before.body && body.length * MAX_BYTES_PER_CHARACTER > MAX_BYTES
  return isLong && Buffer.byteLength(body) > MAX_BYTES ? NOTE_TOO_LONG : null
}

/**
 * A document remembers what was written where as one piece for each time somebody began elsewhere, or
 * corrected a word. Everybody waits while those are read, some 4 ms for a thousand new ones. Whoever
 * types the longest notes gets here after many years.
 */
export const MAX_PIECES = 200_000
/**
 * Of those that one device sends at once, with what it deleted (`newsOfUpdate`). Whoever writes a
 * thousand words a day without a network gets here after weeks.
 */
export const MAX_PIECES_AT_ONCE = 10_000
export const CHANGED_TOO_OFTEN =
  'This note was changed so often that it can’t take any more. Duplicate it, and go on in the copy.'
