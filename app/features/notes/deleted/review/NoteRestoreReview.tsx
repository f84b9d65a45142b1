import { refreshClient } from '@fendles/app/base/library/refreshClient'
import { useClient } from '@fendles/app/base/library/useClient'
import { useNotePageSection } from '@fendles/app/parts/editor/sections/useNotePageSection'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useState } from 'react'
import { RestoreReviewSheet } from './RestoreReviewSheet'

type Props = { noteId: NoteId; reviewId: string }

/** Shown on the page of a restored note if some of its tasks and links are still deleted. */
export function NoteRestoreReview({ noteId, reviewId }: Props) {
  const client = useClient()
  const [isOpen, setOpen] = useState(false)
  // After saving, this section stays until a sync clears the note's `restoreReviewId`.
  const [isSaved, setSaved] = useState(false)
  useNotePageSection({
    section: isSaved
      ? { kind: 'text', text: 'Getting what you chose…' }
      : {
          kind: 'actions',
          text: 'Some tasks and links of this note are still deleted.',
          buttons: [{ key: 'choose', text: 'Choose what to restore' }],
        },
    name: 'restoreReview',
    onPress: () => setOpen(true),
  })
  const finish = () => {
    setOpen(false)
    setSaved(true)
    void refreshClient(client)
  }
  return (
    <RestoreReviewSheet
      noteId={noteId}
      reviewId={reviewId}
      visible={isOpen}
      onClose={() => setOpen(false)}
      onSaved={finish}
    />
  )
}
