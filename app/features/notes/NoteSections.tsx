import type { FilingProgress } from '@fendles/client/reads/fendles/filingProgress'
import type { NotePageRow } from '@fendles/client/reads/notes/notePage'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { ReadResult } from '../../base/library/useRead'
import { NoteFiles } from '../../parts/files/NoteFiles'
import { RecordingSection } from '../../parts/voice/RecordingSection'
import type { RecorderOnScreen } from '../../parts/voice/useNoteRecorder'
import { NoteTextChangeLine } from './changes/NoteTextChangeLine'
import { NoteRestoreReview } from './deleted/review/NoteRestoreReview'
import { AlsoFits } from './filing/AlsoFits'
import { FendlesNotLoaded } from './filing/FendlesNotLoaded'
import { NoteFendleTags } from './filing/NoteFendleTags'

type Props = {
  noteId: NoteId
  note: NotePageRow | undefined
  filing: ReadResult<FilingProgress | null>
  voice: RecorderOnScreen
}

/** The sections above and below a note's text. `NotePageSections` has their order. */
export function NoteSections({ noteId, note, filing, voice }: Props) {
  return (
    <>
      {filing.data && <NoteFendleTags noteId={noteId} filing={filing.data} />}
      {filing.data && <AlsoFits noteId={noteId} />}
      {!filing.data && filing.isError && <FendlesNotLoaded onRetry={filing.refetch} />}
      <NoteTextChangeLine noteId={noteId} />
      <NoteFiles noteId={noteId} />
      {voice.state && <RecordingSection {...voice} state={voice.state} />}
      {note?.restoreReviewId && (
        <NoteRestoreReview
          key={note.restoreReviewId}
          noteId={noteId}
          reviewId={note.restoreReviewId}
        />
      )}
    </>
  )
}
