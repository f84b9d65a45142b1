import { extname } from 'node:path'
import { fileExtension } from '@fendles/core/files/filePaths'
import { recordings } from '@fendles/core/schema/noteTables'
import type { StoredFile } from '../../files/storedFiles'
import type { AccountRows } from '../../storage/accountRows'
import { fileName } from './fileNames'

/** What a file is called outside of the library. `maxLength` counts characters. */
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
  // Photos come without a name, and some names without an extension.
  const isTyped = extname(name) !== '' || mime === 'application/octet-stream'
  return fileName(isTyped ? name : `${name}.${fileExtension(mime)}`, maxLength)
}
