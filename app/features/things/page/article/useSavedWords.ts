import { api } from '@fendles/app/base/api/api'
import { appLog } from '@fendles/app/base/frame/appLog'
import { useClient } from '@fendles/app/base/library/useClient'
import { readBeginning } from '@fendles/app/base/platform/fileBeginning'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { pageWordsPath } from '@fendles/core/files/filePaths'
import type { NoteId } from '@fendles/core/ids/recordId'
import { queryOptions, skipToken, useQuery } from '@tanstack/react-query'

/** The words of a page that the server keeps, and how asking for them stands. */
export type SavedWords = {
  text: string | null
  /** "opening": in a moment it is known whether they are on this device. */
  status: 'opening' | 'loading' | 'failed' | 'settled'
}

/** What was read once is here at once and offline; what the server has read since takes its place. */
export function useSavedWords(noteId: NoteId | null): SavedWords {
  const { files } = useClient()
  const here = useQuery(
    queryOptions({
      queryKey: ['pageWordsHere', noteId],
      queryFn: noteId === null ? skipToken : () => wordsHere(files, noteId),
    }),
  )
  const there = useQuery(
    queryOptions({
      queryKey: ['pageWords', noteId],
      queryFn: noteId === null ? skipToken : () => wordsThere(files, noteId),
    }),
  )
  const text = there.data ?? here.data ?? null
  if (noteId === null || there.isSuccess) return { text, status: 'settled' }
  if (here.isPending) return { text, status: 'opening' }
  return { text, status: there.isError ? 'failed' : 'loading' }
}

type Files = LibraryClient['files']

async function wordsHere(files: Files, noteId: NoteId): Promise<string | null> {
  const path = pageWordsPath(noteId)
  const [size, address] = [await files.size(path), await files.addressOf(path)]
  return size && address ? new TextDecoder().decode(await readBeginning(address, size)) : null
}

async function wordsThere(files: Files, noteId: NoteId): Promise<string | null> {
  const { text } = await api.getSourceWords(noteId)
  if (text === null) return null
  try {
    await files.write(pageWordsPath(noteId), new TextEncoder().encode(text))
  } catch (error) {
    // They can be read all the same, as long as there is a network.
    appLog.warn('article.keep_words', { cause: String(error) })
  }
  return text
}
