import { WorkingView } from '@fendles/app/base/library/WorkingView'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import type { SharedNote, WhoseNote } from '@fendles/client/reads/sharing/whoseNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { SHARED_NOTE_WORDING } from '@fendles/core/sharing/sharedNoteWording'
import { EmptyState } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { useFollowMerge } from '../cards/related/useFollowMerge'
import { EndedNote } from './EndedNote'
import { NoteStandIn } from './NoteStandIn'
import { NO_LONGER_HERE, UnknownNote } from './UnknownNote'

type Props = { noteId: NoteId; whose: Exclude<WhoseNote, SharedNote> }

export function NoteNotHere({ noteId, whose }: Props) {
  const isOnline = useOnline()
  useFollowMerge(noteId, { isWriting: false })
  const { gettingThisNote, opensWhenOnline, gettingYourNotes } = SHARED_NOTE_WORDING
  switch (whose.kind) {
    case 'ended':
      return <EndedNote noteId={noteId} {...whose} />
    case 'not_here':
      return <UnknownNote noteId={noteId} />
    case 'on_its_way':
    case 'looking':
      return (
        <NoteStandIn>
          {isOnline ? (
            <WorkingView phrase={whose.kind === 'looking' ? gettingYourNotes : gettingThisNote} />
          ) : (
            <EmptyState announce glyph={NotesKindIcon} headline={opensWhenOnline} />
          )}
        </NoteStandIn>
      )
    // The person has deleted the note, or the link leads to a saved thing instead of a note.
    case 'mine':
    case 'saved_thing':
      return (
        <NoteStandIn>
          <EmptyState announce glyph={NotesKindIcon} headline={NO_LONGER_HERE} />
        </NoteStandIn>
      )
  }
}
