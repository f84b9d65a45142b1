import { SEPARATOR } from '../wording/typography'
import { ownersNoteWording, youCanWording } from './sharingWording'

export const SHARED_NOTE_WORDING = {
  gettingThisNote: 'Getting this note…',
  opensWhenOnline: 'This note opens when you’re back online.',
  gettingYourNotes: 'Getting your notes…',
  notOnThisPhone: 'This note isn’t on this phone.',
  notOnThisPhoneOffline: 'This note isn’t on this phone. Connect to the internet to look for it.',
  couldNotCheck: 'Couldn’t check this note.',
  sharedWithSpecificPeople: 'This note is shared with specific people.',
  specificPeopleBody:
    'If it was shared with you, the invitation went to a different address from the one you are signed in with. Sign in with that address to open it.',
}

/** The line above another person's note. `role` is the range of `text` that says what the person may do. */
export function memberLine(note: {
  ownerName: string | null
  role: string
  /** The person could edit it until just now. */
  isReadOnlyNow: boolean
  /** When it was last edited, as text. */
  edited: string | null
}): { text: string; role: { start: number; end: number } | null } {
  const start = ownersNoteWording(note.ownerName) + SEPARATOR
  const mayDo = note.isReadOnlyNow ? 'read only now' : youCanWording(note.role)
  const edited = note.edited ? SEPARATOR + note.edited : ''
  return {
    text: start + mayDo + edited,
    role: note.isReadOnlyNow ? null : { start: start.length, end: start.length + mayDo.length },
  }
}
