import {
  NOTE_PUSH_CONTENT_MAX_LENGTH,
  NOTE_PUSH_TITLE_MAX_LENGTH,
} from '@fendles/core/limits/limits'
import type * as Y from 'yjs'

/**
 * Writing a note blocks the server for a time that depends on its size in bytes. Chinese characters have three bytes
 * each, so fewer of them fit.
 */
const MAX_BYTES = NOTE_PUSH_CONTENT_MAX_LENGTH
const MAX_BYTES_PER_CHARACTER = 3

const LIMIT = NOTE_PUSH_CONTENT_MAX_LENGTH.toLocaleString('en')
const NOTE_TOO_LONG = `A note can have up to ${LIMIT} characters, or fewer in scripts such as Chinese.`

const TITLE_TOO_LONG =
  'This title is too long. Keep all the words by moving some into the note before saving.'

type Texts<Value> = { title: Value; body: Value }
/** A string, or a `Y.Text`, which is slow to convert to a string. */
type Text = { length: number; toString(): string }

/**
 * `before` contains the previous lengths: notes that are older than a limit can still be edited as long as they don't
 * get longer.
 */
export function lengthProblem(
  { title, body }: Texts<Text>,
  before: Texts<number> = { title: 0, body: 0 },
): string | null {
  if (title.length > Math.max(before.title, NOTE_PUSH_TITLE_MAX_LENGTH)) return TITLE_TOO_LONG
  const isLong = body.length > before.body && body.length * MAX_BYTES_PER_CHARACTER > MAX_BYTES
  return isLong && Buffer.byteLength(`${body}`) > MAX_BYTES ? NOTE_TOO_LONG : null
}

export function countPieces({ store }: Y.Doc): number {
  return store.clients.values().reduce((sum, pieces) => sum + pieces.length, 0)
}

/**
 * Yjs stores a note's text in pieces. A new piece begins when somebody corrects a word or continues
 * typing elsewhere in the text. Reading a thousand new pieces blocks the server for about 4 ms.
 * People who write the longest notes reach this limit after many years.
 */
export const MAX_PIECES = 200_000
/**
 * How many pieces and deletions a device's update can contain after `withoutKnownChanges` has
 * shortened it. A person who writes a thousand words a day offline reaches this limit after weeks.
 */
export const MAX_PIECES_AT_ONCE = 10_000
export const CHANGED_TOO_OFTEN =
  'This note has been changed too often to take more changes. Duplicate it and continue in the copy.'
