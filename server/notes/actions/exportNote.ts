import { createReadStream } from 'node:fs'
import { extname, join } from 'node:path'
import { Readable } from 'node:stream'
import { isoNow } from '@fendles/core/dates/rowTime'
import { fileExtension } from '@fendles/core/files/filePaths'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { markdownFirstMeaningfulLine } from '@fendles/core/note-text/preview'
import { recordings } from '@fendles/core/schema/noteTables'
import { at } from '@fendles/core/values/at'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { ServerContext } from '../../context'
import type { StoredFile } from '../../files/storedFiles'
import { Refusal } from '../../operations/outcome'
import { createTurns } from '../../people/turns'
import { type AccountRows, accountRows } from '../../storage/accountRows'
import { createThreads } from '../../threads'
import { currentNote } from '../changeNoteText'
import { exportedNote } from './exportedNote'
import { fileName, uniqueNames } from './fileNames'
import { originalFilesOf } from './originalFiles'
import { type ZippedFile, zipFiles } from './zipFiles'

/** As much as the plain form of a zip archive can hold. */
const MOST_BYTES = 2 ** 32 - 1024 ** 2

/** In characters. A megabyte of Markdown takes seconds, for which others don't wait. */
const MOST_AT_ONCE = 10_000

// Of the whole process, like its processors.
const inTurn = createTurns()
const exportApart = createThreads(join(import.meta.dirname, 'exportThread.ts'))

/** The note as Markdown, with its files and recordings beside it, in a zip archive. */
export async function exportNote(
  parts: Pick<ServerContext, 'db' | 'files' | 'settings'>,
  account: AccountId,
  noteId: NoteId,
): Promise<ReadableStream> {
  const rows = accountRows(parts.db, account)
  const note = currentNote(rows, noteId, isoNow())
  if (note?.deleted_at !== null) {
    throw new Refusal(NOT_FOUND_CODE, 'This note is no longer in your library.')
  }
  const originals = originalFilesOf(parts, account, noteId)
  const size = originals.reduce((sum, { file }) => sum + (file.received?.byteSize ?? 0), 0)
  if (size > MOST_BYTES) {
    throw new Refusal('too_large', 'The files of this note are too large for one export.')
  }

  const names = uniqueNames(originals.map(({ file }) => nameOf(rows, file)))
  const files = originals.map(({ file }, index) => {
    const name = at(names, index)
    const isPicture = file.announced?.kind === 'image'
    return { id: file.id, name, path: `files/${name}`, isPicture }
  })
  const { title, content } = note
  const written = { title, content, files }
  const isLong = content.length > MOST_AT_ONCE
  const text = await (isLong
    ? inTurn(account, () => exportApart<string>(written))
    : exportedNote(written))
  const name = fileName(title || markdownFirstMeaningfulLine(content) || 'Note')
  const zipped: ZippedFile[] = [
    {
      name: `${name}.md`,
      changedAt: new Date(note.client_updated_at),
      read: () => [Buffer.from(text)],
    },
    ...originals.map(({ file, path }, index) => ({
      name: at(files, index).path,
      changedAt: new Date(file.createdAt),
      read: () => createReadStream(path),
    })),
  ]
  return Readable.toWeb(Readable.from(zipFiles(zipped))) as ReadableStream
}

function nameOf(rows: AccountRows, { id, announced, mime, belongsTo }: StoredFile): string {
  if (belongsTo === 'recording') {
    const recordedAt = rows.find(recordings, id)?.recorded_at ?? ''
    return fileName(`Recording ${recordedAt.slice(0, 16).replace('T', ' ').replace(':', '.')}.wav`)
  }
  const name = announced?.filename || (announced?.kind === 'image' ? 'Picture' : 'File')
  // Photos come without a name, and some names without an extension.
  const isTyped = extname(name) !== '' || mime === 'application/octet-stream'
  return fileName(isTyped ? name : `${name}.${fileExtension(mime)}`)
}
