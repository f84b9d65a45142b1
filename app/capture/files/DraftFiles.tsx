import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import type { DraftFile } from '@fendles/client/note-text/unfinishedNote'
import { layout, space } from '@fendles/design/tokens'
import { useState, useSyncExternalStore } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { useThumbnails } from '../../files/useThumbnails'
import { DraftFileTile } from './DraftFileTile'
import { DraftFileViewer } from './DraftFileViewer'

/** The files of the unfinished note, in one row. */
export function DraftFiles({ draft }: { draft: NoteDraft }) {
  const { noteId } = draft
  const files = useSyncExternalStore(draft.subscribe, draft.getFiles)
  const thumbnails = useThumbnails(files.map((file) => ({ ...file, noteId })))
  const [openId, setOpenId] = useState<string | null>(null)
  const open = files.find(({ id }) => id === openId)
  if (files.length === 0) return null

  // Its bytes go when the app next starts.
  const remove = ({ id }: DraftFile) => draft.setFiles(files.filter((file) => file.id !== id))
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="always"
      style={styles.lane}
      contentContainerStyle={styles.files}
      testID="draft-files"
    >
      {files.map((file, at) => (
        <DraftFileTile
          key={file.id}
          file={file}
          thumbnail={thumbnails[at]}
          onOpen={() => setOpenId(file.id)}
          onRemove={() => remove(file)}
        />
      ))}
      {open && <DraftFileViewer file={open} noteId={noteId} onClose={() => setOpenId(null)} />}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  lane: { flexGrow: 0 },
  files: { gap: space.s3, paddingTop: space.s3, paddingHorizontal: layout.gutter },
})
