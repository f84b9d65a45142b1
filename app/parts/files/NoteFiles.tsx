import { isOutsideText, noteFilesRead } from '@fendles/client/reads/files/noteFiles'
import { LONG_PRESS_PREFIX } from '@fendles/core/editor-messages/pageSections'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useSyncExternalStore } from 'react'
import { openFile } from '../../base/frame/navigation/openFile'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useNotePageSection } from '../editor/sections/useNotePageSection'
import { showFileMenu } from './fileActions'
import { noteFileTiles, tiledFiles } from './noteFileTiles'
import { useThumbnails } from './useThumbnails'

/** Files of a note that aren't part of its text, shown below it. */
export function NoteFiles({ noteId }: { noteId: NoteId }) {
  const client = useClient()
  const { data: all } = useRead(noteFilesRead(noteId))
  const files = all.filter(isOutsideText)
  const uploadProgress = useSyncExternalStore(client.uploads.subscribe, client.uploads.getSnapshot)
  const tiled = tiledFiles(files)
  const thumbnails = useThumbnails(tiled)

  function handlePress(key: string): void {
    const isLongPress = key.startsWith(LONG_PRESS_PREFIX)
    const id = isLongPress ? key.slice(LONG_PRESS_PREFIX.length) : key
    const file = tiled.find((shown) => shown.id === id)
    if (!file) return
    if (isLongPress || file.upload === 'failed') showFileMenu(client, file)
    else openFile(file)
  }

  useNotePageSection(
    files.length === 0
      ? null
      : {
          section: { kind: 'files', files: noteFileTiles(files, { thumbnails, uploadProgress }) },
          name: 'files',
          onPress: handlePress,
        },
  )
  return null
}
