import { tellWithUndo } from '@fendles/app/base/frame/changeWithMessage'
import { useThumbnails } from '@fendles/app/parts/files/useThumbnails'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { isOutsideText } from '@fendles/client/reads/files/noteFiles'
import { SideStrip } from '@fendles/design/lists/SideStrip'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { DraftFileTile } from './DraftFileTile'
import { DraftFileViewer } from './DraftFileViewer'
import { useDraftFiles } from './useDraftFiles'

export function DraftFiles({ draft }: { draft: NoteDraft }) {
  const files = useDraftFiles(draft).filter(isOutsideText)
  const thumbnails = useThumbnails(files)
  const [openId, setOpenId] = useState<string | null>(null)
  const open = files.find(({ id }) => id === openId)
  if (files.length === 0) return null

  // The file itself isn't deleted yet, so that removing it can be undone.
  function remove(id: string): void {
    const index = draft.getFiles().findIndex((file) => file.id === id)
    const gone = draft.getFiles()[index]
    if (!gone) return
    draft.setFiles(draft.getFiles().toSpliced(index, 1))
    const putBack = async () => draft.setFiles(draft.getFiles().toSpliced(index, 0, gone))
    tellWithUndo({ did: 'File deleted', undo: putBack })
  }
  return (
    <SideStrip
      keyboardShouldPersistTaps="always"
      style={styles.lane}
      contentContainerStyle={styles.files}
      testID="draft-files"
    >
      {files.map((file, index) => (
        <DraftFileTile
          key={file.id}
          file={file}
          thumbnail={thumbnails[index]}
          onOpen={() => setOpenId(file.id)}
          onRemove={() => remove(file.id)}
        />
      ))}
      {open && <DraftFileViewer file={open} onClose={() => setOpenId(null)} />}
    </SideStrip>
  )
}

const styles = StyleSheet.create({
  lane: { flexGrow: 0 },
  files: { gap: space.s3, paddingTop: space.s3, paddingHorizontal: layout.gutter },
})
