/**
 * A file that lists everything the archive had to leave out. It is the last entry, and only exists if something is
 * missing.
 */
export const MISSING_FILES = 'Missing files.txt'

/** Enough bytes for the last entry of an archive's index and the end record. */
export const ARCHIVE_END_BYTES = 2048

const ENTRY = 'PK\x01\x02'
const END = 'PK\x05\x06'
const END_LENGTH = 22
/** Offsets within an index entry. */
const NAME_AT = 46
const NAME_LENGTH_AT = 28

/**
 * Checks the end of a downloaded archive. Archives are created while they are sent, so only the end tells whether
 * anything is missing, and a broken connection can look like a complete download.
 */
export function readArchiveEnd(bytes: Uint8Array): { isWhole: boolean; lacksFiles: boolean } {
  const text = Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')
  const entry = text.lastIndexOf(ENTRY)
  const nameAt = entry + NAME_AT
  const name = text.slice(nameAt, nameAt + text.charCodeAt(entry + NAME_LENGTH_AT))
  // Only check the very end, because ZIP files inside the archive have end records too.
  const isWhole = text.startsWith(END, text.length - END_LENGTH)
  return { isWhole, lacksFiles: entry >= 0 && name === MISSING_FILES }
}
