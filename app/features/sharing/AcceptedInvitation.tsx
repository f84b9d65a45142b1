import { whoseNoteOf, whoseNoteRead } from '@fendles/client/reads/sharing/whoseNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { Invitation } from '@fendles/core/sharing/invitations'
import { SHARED_NOTE_WORDING } from '@fendles/core/sharing/sharedNoteWording'
import { EmptyState } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { Redirect } from 'expo-router'
import { useState } from 'react'
import { useClient } from '../../base/library/useClient'
import { useFreshRead } from '../../base/library/useRead'

/** Opens the accepted note or fendle in place of the invitation. */
export function AcceptedInvitation({ invitation: { target } }: { invitation: Invitation }) {
  if (target.kind === 'note') return <ArrivingNote noteId={target.id} />
  const params = { id: target.id, arriving: '1' }
  return <Redirect href={{ pathname: '/fendle/[id]', params }} />
}

/** Waits for the note to be downloaded, because its page would say that it isn't here. */
function ArrivingNote({ noteId }: { noteId: NoteId }) {
  const { userId } = useClient()
  const rows = useFreshRead(userId && whoseNoteRead(noteId, userId))
  const kind = rows && whoseNoteOf(rows, { isComplete: false }).kind
  const [first, setFirst] = useState(kind)
  if (first === null && kind !== null) setFirst(kind)
  // The note may have been shared before, and that share has ended. But if the new one ends now, open the page, which
  // says so.
  const hasEnded = kind === 'ended' && first !== null && first !== 'ended'
  if (kind === 'shared' || hasEnded)
    return <Redirect href={{ pathname: '/note/[id]', params: { id: noteId } }} />
  return <EmptyState glyph={NotesKindIcon} headline={SHARED_NOTE_WORDING.gettingThisNote} />
}
