import { type NotePageRow, notePageRead } from '@fendles/client/reads/notes/notePage'
import { whoseNoteOf, whoseNoteRead } from '@fendles/client/reads/sharing/whoseNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useEffect, useState } from 'react'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import type { NoteCardKind } from './cards/noteCardKinds'
import { NotePage } from './NotePage'
import { NoteNotHere } from './shared/NoteNotHere'
import { NoteStandIn } from './shared/NoteStandIn'
import { SharedNotePage } from './shared/SharedNotePage'

type Props = {
  noteId: NoteId
  /** The search query that led to this note. The note opens at the first match. */
  find?: string
  /** The card that contains the match. */
  opensOn?: NoteCardKind
}

export function NoteScreen({ noteId, find, opensOn }: Props) {
  const client = useClient()
  const { data: notes, isFetched, isError, refetch } = useRead(notePageRead(noteId))
  // A note that is deleted while it is open stays visible, with a message that it was deleted.
  const [lastSeen, setLastSeen] = useState<NotePageRow>()
  const note = notes[0] ?? lastSeen
  if (note !== lastSeen) setLastSeen(note)
  const ownership = useRead(client.userId && whoseNoteRead(noteId, client.userId))
  const isOwnNote = notes.length > 0
  useEffect(() => {
    // The server doesn't process some notes until their owner opens them.
    if (isOwnNote) void client.noteOpened(noteId)
  }, [client, noteId, isOwnNote])

  if (isError) {
    return (
      <NoteStandIn>
        <CouldNotRead glyph={NotesKindIcon} object="that note" onRetry={refetch} />
      </NoteStandIn>
    )
  }
  const whose = whoseNoteOf(ownership.data, { isComplete: isFetched && ownership.isFetched })
  const isMine = whose.kind === 'mine' && !whose.isDeleted
  // While the owner isn't known yet, show `NotePage`, which stays blank without a note.
  if (note || isMine || ownership.data.length === 0) {
    return <NotePage noteId={noteId} note={note} find={find} opensOn={opensOn} />
  }
  if (whose.kind === 'shared') return <SharedNotePage noteId={noteId} note={whose} find={find} />
  return <NoteNotHere noteId={noteId} whose={whose} />
}
