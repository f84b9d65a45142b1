import type { NoteId } from '@fendles/core/ids/recordId'
import { SparklesIcon } from '@fendles/design/glyphs/icons'
import type { ReactNode } from 'react'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { NoteNavBar } from '../../parts/notes/NoteNavBar'
import { WorkBanner } from '../../parts/notes/work/WorkBanner'
import { BarCapsule } from './BarCapsule'
import { PlaybackStrip } from './recordings/PlaybackStrip'
import type { useNoteWork } from './work/useNoteWork'

type Props = {
  noteId: NoteId
  /** The note's title once it has scrolled out of view, or what a menu action is doing, such as "Preparing export…". */
  title: string | null
  isOverText: boolean
  /** Says that more people can read the note now. Takes precedence over everything else. */
  newReaders: ReactNode
  /** Work in progress for this note, such as uploads or filing. Takes precedence over the messages below. */
  work: ReturnType<typeof useNoteWork>
  isRecording: boolean
  /** The text of the capsule that offers to add something from the note's source. Null while it is hidden. */
  offer: string | null
  onOffer(): void
  /** What other people changed. Shown only if there is nothing else to show. */
  changes: ReactNode
  /** Undefined while the person isn't writing. */
  onDone?: () => void
  onMore(): void
  /** The other people who have the note open. */
  children: ReactNode
}

export function NotePageBar({
  noteId,
  title,
  isOverText,
  onDone,
  onMore,
  children,
  ...about
}: Props) {
  const { newReaders, work, isRecording, offer, onOffer, changes } = about
  const news =
    newReaders ||
    (work && <WorkBanner {...work} />) ||
    (offer && (
      <BarCapsule
        text={offer}
        hint="Opens AI actions"
        glyph={SparklesIcon}
        onPress={onOffer}
        testID="offer-capsule"
      />
    )) ||
    (!title && changes)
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
      {!isRecording && <PlaybackStrip noteId={noteId} />}
    </>
  )
}
