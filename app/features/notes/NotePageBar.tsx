import { useAnnouncement } from '@fendles/design/messages/useAnnouncement'
import type { ReactNode } from 'react'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { NoteNavBar } from '../../parts/notes/NoteNavBar'
import { PeopleHere } from '../../parts/sharing/PeopleHere'
import { PlaybackStrip } from './recordings/PlaybackStrip'
import type { NoteFrameState } from './useNoteFrame'

type Props = {
  frame: NoteFrameState
  /** What a menu action is doing, such as "Preparing export…". */
  busy: string | null
  /** Shown instead of the title and of what other people changed, but not instead of who can read the note now. */
  news?: ReactNode
  isRecording?: boolean
}

export function NotePageBar({ frame, busy, news, isRecording = false }: Props) {
  const { noteId, scrolled } = frame
  useAnnouncement(busy)
  const title = busy ?? (scrolled === 'past title' ? frame.title : null)
  return (
    <>
      <NoteNavBar
        title={title}
        edge={scrolled !== 'not'}
        onBack={() => leaveScreen('/')}
        onDone={frame.onDone}
        onMore={frame.openMenu}
        news={frame.newReadersNews || news || (!title && frame.changesNews)}
      >
        <PeopleHere noteId={noteId} getTitle={frame.getTitle} presence={frame.opened.presence} />
      </NoteNavBar>
      {!isRecording && <PlaybackStrip noteId={noteId} />}
    </>
  )
}
