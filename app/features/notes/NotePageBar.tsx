import type { FilingProgress } from '@fendles/client/reads/filingProgress'
import type { NoteFile } from '@fendles/client/reads/noteFiles'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { ReactNode } from 'react'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { NoteNavBar } from '../../parts/notes/NoteNavBar'
import { WorkBanner } from '../../parts/notes/work/WorkBanner'
import type { RecorderOnScreen } from '../../parts/voice/useNoteRecorder'
import { RecordingStrip } from './recordings/RecordingStrip'
import { useNoteWork } from './work/useNoteWork'
import { OfferCapsule } from './writing/OfferCapsule'

type Props = {
  noteId: NoteId
  /** Null while the page itself shows it. */
  title: string | null
  isOverText: boolean
  filing: FilingProgress | null
  files: readonly NoteFile[]
  isAiSheetOpen: boolean
  voice: RecorderOnScreen
  /** What the note's source has to keep. Work that goes on for the note is told before it. */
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
  const { filing, files, isAiSheetOpen, voice, offer, onOffer, changes } = about
  const work = useNoteWork(noteId, {
    filing,
    files,
    tidying: voice.tidying,
    isToolSheetOpen: isAiSheetOpen,
  })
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
      {voice.state === null && <RecordingStrip noteId={noteId} />}
    </>
  )
}
