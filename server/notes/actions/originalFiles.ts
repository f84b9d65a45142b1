import { existsSync } from 'node:fs'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import type { ServerContext } from '../../context'
import { filePath } from '../../files/filePaths'
import type { StoredFile } from '../../files/storedFiles'

export type OriginalFile = { file: StoredFile; path: string }

export class FileMissingError extends Error {
  override name = 'FileMissingError'

  constructor() {
    super('A file of this note has not reached the server. Try again once it has.')
  }
}

export function originalFilesOf(
  { files, settings }: Pick<ServerContext, 'files' | 'settings'>,
  account: AccountId,
  noteId: NoteId,
): OriginalFile[] {
  return files.filesAndRecordingsOf(account, [noteId]).map((file) => {
    const path = filePath(settings.dataFolder, account, file)
    if (!file.received || !existsSync(path)) throw new FileMissingError()
    return { file, path }
  })
}
