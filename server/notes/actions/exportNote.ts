import { createReadStream } from 'node:fs'
import { Readable } from 'node:stream'
import { isoNow } from '@fendles/core/dates/rowTime'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { at } from '@fendles/core/values/at'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { ServerContext } from '../../context'
import { Refusal } from '../../operations/outcome'
import { zoneOfPerson } from '../../people/personSettings'
import { accountRows } from '../../storage/accountRows'
import { refreshNote } from '../changeNoteText'
import { exportedNote } from './exportedNote'
import { exportInThread } from './exportInThread'
import { uniqueNames } from './fileNames'
import { noteFileName } from './noteFileName'
import { originalFilesOf } from './originalFiles'
import { originalName } from './originalName'
import { type ZippedFile, zipFiles } from './zipFiles'

/** Maximum size of the files: zip's limit of 4 GiB without Zip64, minus 1 MiB for the text. */
const MAX_BYTES = 2 ** 32 - 1024 ** 2

/** In characters. Longer texts are exported in a separate thread, so that other requests don't wait. */
const MAX_LENGTH_AT_ONCE = 10_000

export async function exportNote(
  parts: Pick<ServerContext, 'db' | 'files' | 'settings'>,
  account: AccountId,
  noteId: NoteId,
): Promise<ReadableStream> {
  const rows = accountRows(parts.db, account)
  const note = refreshNote(rows, noteId, isoNow())
  if (note?.deleted_at !== null) {
    throw new Refusal(NOT_FOUND_CODE, 'This note is no longer in your library.')
  }
  const originals = originalFilesOf(parts, account, noteId)
  const size = originals.reduce((sum, { file }) => sum + (file.received?.byteSize ?? 0), 0)
  if (size > MAX_BYTES) {
    throw new Refusal('too_large', 'The files of this note are too large for one export.')
  }

  const names = uniqueNames(originals.map(({ file }) => originalName(rows, file)))
  const files = originals.map(({ file }, index) => {
    const name = at(names, index)
    const isPicture = file.announced?.kind === 'image'
    return { id: file.id, name, path: `files/${name}`, isPicture }
  })
  const { title, content } = note
  // Links to other notes become plain text, because those notes aren't in the archive.
  const written = { title, content, files, notes: {} }
  const isLong = content.length > MAX_LENGTH_AT_ONCE
  const text = isLong ? await exportInThread(account, written) : exportedNote(written)
  const zipped: ZippedFile[] = [
    {
      name: noteFileName({ ...note, sourceUrl: note.source_url, recordedMs: null }),
      changedAt: new Date(note.client_updated_at),
      read: () => [Buffer.from(text)],
    },
    ...originals.map(({ file, path }, index) => ({
      name: at(files, index).path,
      changedAt: new Date(file.createdAt),
      read: () => createReadStream(path),
    })),
  ]
  const zone = zoneOfPerson(parts.db, account)
  return Readable.toWeb(Readable.from(zipFiles(zipped, zone))) as ReadableStream
}
