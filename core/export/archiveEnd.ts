/** Names the files that an archive had to leave out. It comes last, and only where there are any. */
export const MISSING_FILES = 'Missing files.txt'

/** More than the last entry of an archive's index takes, with the archive's own end. */
export const ARCHIVE_END_BYTES = 2048

const ENTRY = 'PK\x01\x02'
const END = 'PK\x05\x06'
/** Before the name of an entry stand as many bytes. Its length is in the first of these two. */
const NAME_AT = 46
const NAME_LENGTH_AT = 28

/**
 * What the last bytes of an archive say of it. It is made while it is sent, so nobody can know before
 * the end what is missing, and a connection that breaks may look like one that is done.
 */
export function readArchiveEnd(bytes: Uint8Array): { isWhole: boolean; lacksFiles: boolean } {
  const text = Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')
  const entry = text.lastIndexOf(ENTRY)
  const nameAt = entry + NAME_AT
  const name = text.slice(nameAt, nameAt + text.charCodeAt(entry + NAME_LENGTH_AT))
  return { isWhole: text.includes(END), lacksFiles: entry >= 0 && name === MISSING_FILES }
}
