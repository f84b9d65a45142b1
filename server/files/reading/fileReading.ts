import type { StoredFile } from '../storedFiles'

export type FileToRead = Pick<StoredFile, 'mime'> & { path: string }

/** What came of reading a file. Many have no words, and that is no problem. */
export type FileReading =
  | {
      words: string
      /** Where in the words each page begins. */
      pages?: number[]
    }
  /** Why its words can't be had, as the person reads it. */
  | { problem: string }

/** As much as searches look through. More words of a file are never stored, whoever sends them. */
export const MAX_FILE_TEXT_LENGTH = 200_000

/** A long document is read as far as one gets in this time. */
export const READING_MS = 60_000
