import { SEPARATOR } from '../wording/typography'
import { ownersNoteWording, youCanWording } from './sharingWording'

export const SHARED_NOTE_WORDING = {
  gettingThisNote: 'Getting this note…',
  opensWhenOnline: 'This note opens when you’re back online.',
  gettingYourNotes: 'Getting your notes…',
  notOnThisPhoneOffline: 'This note isn’t on this phone. Connect to the internet to look for it.',
  couldNotCheck: 'Couldn’t check this note.',
  sharedWithSpecificPeople: 'This note is shared with specific people.',
  specificPeopleBody:
    'If it was shared with you, the invitation went to a different address from the one you are signed in with. Sign in with that address to open it.',
}

/** The line above a note that somebody else shared. */
export function memberLine(note: {
  ownerName: string | null
  role: string
  /** The person lost permission to edit while the note was open. */
  isReadOnlyNow: boolean
}): string {
  const mayDo = note.isReadOnlyNow ? 'read only now' : youCanWording(note.role)
  return ownersNoteWording(note.ownerName) + SEPARATOR + mayDo
}
