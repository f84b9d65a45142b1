import type { StoredFile } from '../storedFiles'

export type FileToRead = Pick<StoredFile, 'mime'> & { path: string }

/** `words` is empty if the file contains no text, which isn't an error. */
export type FileText = {
  words: string
  /** The offset in the text at which each page begins. A page without text has the same offset as the next one. */
  pages?: number[]
  /** Says how much was read, if it wasn't everything, as shown to the person. */
  unread?: string
}

/** `problem` says why the text can't be read, as shown to the person. */
export type FileReading = FileText | { problem: string }

/** Longer texts of files are cut. Long novels have about a million characters. */
export const MAX_FILE_TEXT_LENGTH = 1_500_000

/**
 * The maximum time for reading a document. Any further pages are skipped. On a small or busy server, a scanned page can
 * take half a minute.
 */
export const READING_MS = 180_000
