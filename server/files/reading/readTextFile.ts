import { isUtf8 } from 'node:buffer'
import { open } from 'node:fs/promises'
import { decodePage } from '../../links/decodePage'
import { type FileReading, MAX_FILE_TEXT_LENGTH } from './fileReading'

/** A character takes up to four bytes. */
const MAX_BYTES = 4 * MAX_FILE_TEXT_LENGTH

export async function readTextFile(path: string): Promise<FileReading> {
  const file = await open(path)
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(MAX_BYTES), 0, MAX_BYTES)
    // The limit may split the last character, so the text ends before it.
    const isCut = bytesRead === MAX_BYTES
    const bytes = buffer.subarray(0, isCut ? buffer.findLastIndex(startsCharacter) : bytesRead)
    // Older programs export tables in Windows-1252.
    const text = decodePage(bytes, `charset=${isUtf8(bytes) ? 'utf-8' : 'windows-1252'}`)
    if (text.includes('\0'))
      return { problem: 'This isn’t a text file, although its name says so.' }
    return { words: text }
  } finally {
    await file.close()
  }
}

/** In UTF-8, all bytes of a character except the first begin with the bits 10. */
const startsCharacter = (byte: number) => byte >> 6 !== 0b10
