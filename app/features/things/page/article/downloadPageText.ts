import { api } from '@fendles/app/base/api/api'
import { appLog } from '@fendles/app/base/frame/appLog'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { pageTextPath } from '@fendles/core/files/filePaths'
import type { NoteId } from '@fendles/core/ids/recordId'

/** Returns the text and stores it on the device. Null if the server has no text. */
export async function downloadPageText(
  files: LibraryClient['files'],
  noteId: NoteId,
): Promise<string | null> {
  const { text } = await api.getSourceText(noteId)
  if (text === null) return null
  try {
    await files.write(pageTextPath(noteId), new TextEncoder().encode(text))
  } catch (error) {
    // Show the text anyway. It just won't be available offline.
    appLog.warn('article.keep_words', { cause: String(error) })
  }
  return text
}
