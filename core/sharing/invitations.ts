import type { FendleInvitation, NoteInvitation, ShareTarget } from '../wire/sharing'
import { SEPARATOR } from '../wording/typography'
import { firstNameOf, roleWording } from './sharingWording'

/** An invitation that the person hasn't answered yet. */
export type Invitation = Pick<NoteInvitation, 'owner'> &
  Omit<NoteInvitation['share'], 'id'> & {
    shareId: string
    target: ShareTarget
    name: string | null
  }

export function fromNoteInvitation({ share, note, owner }: NoteInvitation): Invitation {
  const { id: shareId, ...rest } = share
  return { ...rest, shareId, owner, target: { kind: 'note', id: note.id }, name: note.title }
}

export function fromFendleInvitation({ share, fendle, owner }: FendleInvitation): Invitation {
  const { id: shareId, ...rest } = share
  return { ...rest, shareId, owner, target: { kind: 'fendle', id: fendle.id }, name: fendle.name }
}

export function senderWording({ owner }: Invitation): string {
  return owner.person.name?.trim() ? firstNameOf(owner.person.name) : owner.email
}

export function invitationName({ target, name }: Invitation): string {
  return name?.trim() || (target.kind === 'note' ? 'Untitled note' : 'a fendle')
}

export function homeInvitationLine(invitations: readonly Invitation[]) {
  const [first, ...others] = invitations
  if (!first) return null
  const sentence = `${senderWording(first)} shared ${invitationName(first)} with you`
  return { first, sentence, more: others.length }
}

export function waitingRowSub(invitation: Invitation): string {
  return senderWording(invitation) + SEPARATOR + roleWording(invitation.role)
}

export function sharedWithMeStatus(found: {
  readFailed: boolean
  sharedCount: number
  waitingCount: number
  downloadComplete: boolean
}): 'failed' | 'rows' | 'empty' | 'getting' {
  if (found.readFailed) return 'failed'
  if (found.sharedCount > 0 || found.waitingCount > 0) return 'rows'
  return found.downloadComplete ? 'empty' : 'getting'
}

export const COULD_NOT_LOAD_SHARED_NOTES = 'Couldn’t load notes shared with you.'
