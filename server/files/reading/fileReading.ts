import type { StoredFile } from '../storedFiles'

export type FileToRead = Pick<StoredFile, 'mime'> & {
  path: string
  /** What earlier steps have read of a long document. */
  before?: ReadPages
}

/** `words` is empty if the file contains no text, which isn't an error. */
export type FileText = {
  words: string
  /** The offset in the text at which each page begins. A page without text has the same offset as the next one. */
  pages?: number[]
  /** Whether another step can read more pages. */
  hasMore?: boolean
  /** Says how much was read, if it wasn't everything, as shown to the person. */
  unread?: string
}

export type ReadPages = Required<Pick<FileText, 'words' | 'pages'>>

/** `problem` says why the text can't be read, as shown to the person. */
export type FileReading = FileText | { problem: string }

/** Longer texts of files are cut. Long novels have about a million characters. */
export const MAX_FILE_TEXT_LENGTH = 1_500_000

/**
 * Long documents are read in steps of this time, so that their first pages are found soon and the person's other files
 * get their turn. On a small or busy server, a scanned page can take half a minute.
 */
export const STEP_MS = 60_000
