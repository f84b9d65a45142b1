import type { FilingProgress } from '@fendles/client/reads/filingProgress'
import type { NoteFile } from '@fendles/client/reads/noteFiles'
import type { NoteId } from '@fendles/core/ids/recordId'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { NoteNavBar } from '../../parts/notes/NoteNavBar'
import { RecordingStrip } from './recordings/RecordingStrip'
import { useWorkBanner } from './work/useWorkBanner'
import { WorkBanner } from './work/WorkBanner'
import { OfferCapsule } from './writing/OfferCapsule'

type Props = {
  noteId: NoteId
  /** Null while the page itself shows it. */
  title: string | null
  isOverText: boolean
  filing: FilingProgress | null
  files: readonly NoteFile[]
  isAiSheetOpen: boolean
  isRecording: boolean
  /** What the note's source has to keep. Work that goes on for the note is told before it. */
  offer: string | null
  onOffer(): void
  /** Missing while there is nothing to finish. */
  onDone?: () => void
  onMore(): void
}

/** What stays over the page of a note. */
export function NotePageBar({ noteId, title, isOverText, onDone, onMore, ...about }: Props) {
  const { filing, files, isAiSheetOpen, isRecording, offer, onOffer } = about
  const work = useWorkBanner(noteId, { filing, files, isToolSheetOpen: isAiSheetOpen })
  const news = work ? (
    <WorkBanner {...work} />
  ) : (
    offer && <OfferCapsule text={offer} onPress={onOffer} />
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
      />
      {!isRecording && <RecordingStrip noteId={noteId} />}
    </>
  )
}
