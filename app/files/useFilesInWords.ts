import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteFile } from '@fendles/client/reads/noteFiles'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { FileInWords } from '@fendles/core/editor-messages/phoneMessages'
import { onlineManager } from '@tanstack/react-query'
import { type RefObject, useSyncExternalStore } from 'react'
import type { NoteEditorHandle } from '../editor/NoteOnPage'
import { queryClient } from '../library/queryClient'
import { useClient } from '../library/useClient'
import { fileType, sentPart } from './noteFileTiles'
import { thumbnailQuery } from './useThumbnails'

type KnownFile = Pick<
  NoteFile,
  'id' | 'noteId' | 'kind' | 'mime' | 'name' | 'width' | 'height' | 'upload'
>

/** Wide enough for the words' column on the sharpest screens. */
const PICTURE_WIDTH = 1440

/** What the editor page draws of a note's files, and asks for while it does. */
export function useFilesInWords(
  editor: RefObject<NoteEditorHandle | null>,
  files: readonly KnownFile[],
) {
  const client = useClient()
  const sent = useSyncExternalStore(client.uploads.subscribe, client.uploads.getSnapshot)

  return {
    shown: files.map(
      (file): FileInWords => ({
        id: file.id,
        isPicture: file.kind === 'image',
        type: fileType(file),
        width: file.width,
        height: file.height,
        state: file.upload ?? 'sent',
        part: sentPart(sent, file.id),
      }),
    ),
    hear(message: PageMessage): void {
      if (message.type !== 'picture-ask') return
      const file = files.find(({ id }) => id === message.id)
      if (file) void showPicture({ client, editor }, file)
    },
  }
}

type Page = { client: LibraryClient; editor: RefObject<NoteEditorHandle | null> }

async function showPicture(page: Page, file: KnownFile): Promise<void> {
  const { client, editor } = page
  const width = Math.min(PICTURE_WIDTH, file.width ?? PICTURE_WIDTH)
  try {
    const data = await queryClient.fetchQuery(thumbnailQuery(client, file, width))
    editor.current?.showPicture(file.id, data)
  } catch {
    editor.current?.showPicture(file.id, null)
    if (!onlineManager.isOnline()) whenOnline(() => void showPicture(page, file))
  }
}

function whenOnline(work: () => void): void {
  const stop = onlineManager.subscribe((isOnline) => {
    if (!isOnline) return
    stop()
    work()
  })
}
