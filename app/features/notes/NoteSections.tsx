import type { FilingProgress } from '@fendles/client/reads/fendles/filingProgress'
import type { NotePageRow } from '@fendles/client/reads/notes/notePage'
import type { ReadResult } from '../../base/library/useRead'
import { NoteFiles } from '../../parts/files/NoteFiles'
import { RecordingSection } from '../../parts/voice/RecordingSection'
import type { RecorderOnScreen } from '../../parts/voice/useNoteRecorder'
import { NoteTextChangeLine } from './changes/NoteTextChangeLine'
import { NoteRestoreReview } from './deleted/review/NoteRestoreReview'
import { AlsoFits } from './filing/AlsoFits'
import { FendlesNotLoaded } from './filing/FendlesNotLoaded'
import { NoteFendleTags } from './filing/NoteFendleTags'
import { SharingOfNote } from './shared/SharingOfNote'
import type { NoteFrameState } from './useNoteFrame'

type Props = {
  frame: NoteFrameState
  note: NotePageRow | undefined
  filing: ReadResult<FilingProgress | null>
  voice: RecorderOnScreen
}

/** The sections above and below the text of the person's own notes. `NotePageSections` has their order. */
export function NoteSections({ frame, note, filing, voice }: Props) {
  const { noteId, getTitle, people } = frame
  return (
    <>
      {filing.data && <NoteFendleTags noteId={noteId} filing={filing.data} />}
      {!filing.data && filing.isError && <FendlesNotLoaded onRetry={filing.refetch} />}
      {filing.data && <AlsoFits noteId={noteId} />}
      <SharingOfNote noteId={noteId} getTitle={getTitle} people={people} />
      {note?.restoreReviewId && (
        <NoteRestoreReview
          key={note.restoreReviewId}
          noteId={noteId}
          reviewId={note.restoreReviewId}
        />
      )}
      {voice.state && <RecordingSection {...voice} state={voice.state} />}
      <NoteTextChangeLine noteId={noteId} />
      <NoteFiles noteId={noteId} />
    </>
  )
}
