import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import type { DraftFile } from '@fendles/client/note-text/unfinishedNote'
import { layout, space } from '@fendles/design/tokens'
import { useSyncExternalStore } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { useThumbnails } from '../../files/useThumbnails'
import { DraftFileTile } from './DraftFileTile'

/** The files of the unfinished note, in one row. */
export function DraftFiles({ draft }: { draft: NoteDraft }) {
  const { noteId } = draft
  const files = useSyncExternalStore(draft.subscribe, draft.getFiles)
  const thumbnails = useThumbnails(files.map((file) => ({ ...file, noteId })))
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
          onRemove={() => remove(file)}
        />
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  lane: { flexGrow: 0 },
  files: { gap: space.s2, paddingTop: space.s3, paddingHorizontal: layout.gutter },
})
