import { extname } from 'node:path'
import { fileExtension } from '@fendles/core/files/filePaths'
import { recordings } from '@fendles/core/schema/noteTables'
import type { StoredFile } from '../../files/storedFiles'
import type { AccountRows } from '../../storage/accountRows'
import { fileName } from './fileNames'

/** The name of a file when it is exported. `maxLength` counts characters. */
export function originalName(
  rows: AccountRows,
  { id, announced, mime, belongsTo }: Pick<StoredFile, 'id' | 'announced' | 'mime' | 'belongsTo'>,
  maxLength?: number,
): string {
  if (belongsTo === 'recording') {
    const recordedAt = rows.find(recordings, id)?.recorded_at ?? ''
    return fileName(`Recording ${recordedAt.slice(0, 16).replace('T', ' ').replace(':', '.')}.wav`)
  }
  const name = announced?.filename || (announced?.kind === 'image' ? 'Picture' : 'File')
  // Photos have no name, and some names have no extension.
  const isTyped = extname(name) !== '' || mime === 'application/octet-stream'
  return fileName(isTyped ? name : `${name}.${fileExtension(mime)}`, maxLength)
}
