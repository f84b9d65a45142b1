import type { NoteId } from '@fendles/core/ids/recordId'
import type { ReactNode } from 'react'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { NoteNavBar } from '../../parts/notes/NoteNavBar'
import { WorkBanner } from '../../parts/notes/work/WorkBanner'
import { RecordingStrip } from './recordings/RecordingStrip'
import type { useNoteWork } from './work/useNoteWork'
import { OfferCapsule } from './writing/OfferCapsule'

type Props = {
  noteId: NoteId
  /** Null while the page itself shows it. */
  title: string | null
  isOverText: boolean
  /** What goes on for the note, which is told first. */
  work: ReturnType<typeof useNoteWork>
  isRecording: boolean
  /** What the note's source has to keep. */
  offer: string | null
  onOffer(): void
  /** What others changed, told last. */
  changes: ReactNode
  /** Missing while there is nothing to finish. */
  onDone?: () => void
  onMore(): void
  /** Who else is in the note. */
  children: ReactNode
}

/** What stays over the page of a note. */
export function NotePageBar({
  noteId,
  title,
  isOverText,
  onDone,
  onMore,
  children,
  ...about
}: Props) {
  const { work, isRecording, offer, onOffer, changes } = about
  const news = work ? (
    <WorkBanner {...work} />
  ) : (
    (offer && <OfferCapsule text={offer} onPress={onOffer} />) || changes
  )
  return (
    <>
      <NoteNavBar
        title={title}
        edge={isOverText}
        onBack={() => leaveScreen('/')}
        onDone={onDone}
        onMore={onMore}
        news={news}
      >
        {children}
      </NoteNavBar>
      {!isRecording && <RecordingStrip noteId={noteId} />}
    </>
  )
}
