import { readFile as readBytes } from 'node:fs/promises'
import { textReader } from '@fendles/core/files/textReader'
import { cutText } from '@fendles/core/values/cutText'
import { answerServer } from '../../apart/answerServer'
import { type FileReading, type FileToRead, MAX_FILE_TEXT_LENGTH } from './fileReading'
import { readPdf } from './readPdf'
import { readPicture } from './readPicture'
import { readTextFile } from './readTextFile'

// Reading normally stops before these limits. They only apply if a file blocks the process.
answerServer(readFile, { maxBytes: 1.5 * 1024 ** 3, maxSeconds: 270 })

async function readFile(file: FileToRead): Promise<FileReading> {
  try {
    const reading = await readByType(file)
    if ('problem' in reading) return reading
    const text = reading.words.trim()
    const words = cutText(text, MAX_FILE_TEXT_LENGTH)
    if (words === text) return { ...reading, words }
    return { ...reading, words, unread: reading.unread ?? 'Only the beginning was read.' }
  } catch (error) {
    const isLocked = error instanceof Error && error.name === 'PasswordException'
    if (isLocked) return { problem: 'This PDF is locked with a password.' }
    return { problem: 'Fendles couldn’t open this file. It may be damaged.' }
  }
}

async function readByType({ path, mime, before }: FileToRead): Promise<FileReading> {
  switch (textReader(mime)) {
    case 'text':
      return readTextFile(path)
    case 'pdf':
      return readPdf(new Uint8Array(await readBytes(path)), { before })
    case 'picture':
      return readPicture(await readBytes(path))
    case null:
      return { problem: `Fendles can’t read the words in ${nameOfType(mime)}.` }
  }
}

function nameOfType(mime: string): string {
  if (mime.startsWith('video/')) return 'videos'
  return mime.startsWith('audio/') ? 'sounds' : 'files of this type'
}
