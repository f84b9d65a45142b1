import { attachmentPath } from '@fendles/core/files/filePaths'
import { paths } from '@fendles/core/wire/paths'
import { copiedOriginalSchema } from '@fendles/core/wire/sharedNoteDetails'
import type { LibraryDatabase } from '../database/port'
import { retryFile } from '../writes/files/retryFile'
import { runWrite } from '../writes/runWrite'
import { copyFromServer } from './copyFromServer'
import { readAnswer } from './fileAnswers'
import { askServer, notReached, type Sending } from './sendFile'
import { withStallLimit } from './withStallLimit'

/** `copyOf` is the id of the file that was copied. */
export type PastedFile = { id: string; copyOf: string }

/**
 * Downloads a file that was pasted before this device had its content, unless it has arrived since, and returns its path.
 * The server keeps the original even if it was cut from its note or the note was deleted.
 *
 * If somebody else's note wasn't shared for a while, the server may have refused the copy. It is sent again now.
 */
export async function fetchPastedFile(
  { id, copyOf }: PastedFile,
  fetching: Sending & { db: LibraryDatabase },
): Promise<string> {
  const { api, db, files } = fetching
  const answer = await askServer(paths.files.prepareCopy(copyOf), {}, fetching)
  const original = readAnswer(answer, copiedOriginalSchema)
  const { mime, byteSize, byteVersion, contentUrl } = original
  const path = attachmentPath({ id, mime })
  if ((await files.size(path)) !== byteSize) {
    const headers = { ...(await api.getHeaders()), 'if-match': `"${byteVersion}"` }
    const url = api.baseUrl + contentUrl
    await withStallLimit(fetching, (transfer) =>
      copyFromServer(files, { path, url, byteSize }, { headers, ...transfer }),
    ).catch(notReached)
  }
  await runWrite(db, retryFile, [id])
  return path
}
