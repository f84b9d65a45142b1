import { extname } from 'node:path'
import { instantToWall } from '@fendles/core/dates/zones'
import { fileExtension } from '@fendles/core/files/filePaths'
import { recordings } from '@fendles/core/schema/noteTables'
import type { StoredFile } from '../../files/storedFiles'
import { readSettings } from '../../people/personSettings'
import type { AccountRows } from '../../storage/accountRows'
import { fileName } from './fileNames'

/**
 * The name of a file when it is exported. `announced` is what the device said about the file before uploading it.
 * `maxLength` counts characters.
 */
export function originalName(
  rows: AccountRows,
  { id, announced, mime, belongsTo }: Pick<StoredFile, 'id' | 'announced' | 'mime' | 'belongsTo'>,
  maxLength?: number,
): string {
  if (belongsTo === 'recording') {
    const recordedAt = rows.find(recordings, id)?.recorded_at
    return fileName(`Recording ${recordedAt ? localTime(rows, recordedAt) : ''}.wav`)
  }
  const name = announced?.filename || (announced?.kind === 'image' ? 'Picture' : 'File')
  // Some photos have no name, and some names have no extension.
  const isComplete = extname(name) !== '' || mime === 'application/octet-stream'
  return fileName(isComplete ? name : `${name}.${fileExtension(mime)}`, maxLength)
}

/** "2026-03-02 09.12", because file names can't contain colons. */
function localTime({ db, account }: AccountRows, time: string): string {
  const wall = instantToWall(Date.parse(time), readSettings(db, account).timezone)
  return new Date(wall).toISOString().slice(0, 16).replace('T', ' ').replace(':', '.')
}
