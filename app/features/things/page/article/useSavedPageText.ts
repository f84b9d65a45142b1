import { api } from '@fendles/app/base/api/api'
import { appLog } from '@fendles/app/base/frame/appLog'
import { useClient } from '@fendles/app/base/library/useClient'
import { readBeginning } from '@fendles/app/base/platform/fileBeginning'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { pageTextPath } from '@fendles/core/files/filePaths'
import type { NoteId } from '@fendles/core/ids/recordId'
import { queryOptions, skipToken, useQuery } from '@tanstack/react-query'

/** The text of a page as stored on the server, and the state of loading it. */
export type SavedPageText = {
  text: string | null
  /** "opening" means that the device's own copy is still being read. */
  status: 'opening' | 'loading' | 'failed' | 'settled'
}

/**
 * Loads the text of a saved page. Shows the device's copy immediately, even offline, and replaces it with the
 * server's latest version.
 */
export function useSavedPageText(noteId: NoteId | null): SavedPageText {
  const { files } = useClient()
  const deviceCopy = useQuery(
    queryOptions({
      queryKey: ['pageWordsHere', noteId],
      queryFn: noteId === null ? skipToken : () => readStoredText(files, noteId),
    }),
  )
  const downloaded = useQuery(
    queryOptions({
      queryKey: ['pageWords', noteId],
      queryFn: noteId === null ? skipToken : () => downloadText(files, noteId),
    }),
  )
  const text = downloaded.data ?? deviceCopy.data ?? null
  if (noteId === null || downloaded.isSuccess) return { text, status: 'settled' }
  if (deviceCopy.isPending) return { text, status: 'opening' }
  return { text, status: downloaded.isError ? 'failed' : 'loading' }
}

type Files = LibraryClient['files']

async function readStoredText(files: Files, noteId: NoteId): Promise<string | null> {
  const path = pageTextPath(noteId)
  const [size, address] = [await files.size(path), await files.addressOf(path)]
  return size && address ? new TextDecoder().decode(await readBeginning(address, size)) : null
}

async function downloadText(files: Files, noteId: NoteId): Promise<string | null> {
  const { text } = await api.getSourceWords(noteId)
  if (text === null) return null
  try {
    await files.write(pageTextPath(noteId), new TextEncoder().encode(text))
  } catch (error) {
    // Show the text anyway. It just won't be available offline.
    appLog.warn('article.keep_words', { cause: String(error) })
  }
  return text
}
