import type { MemberRole, Share, SharingRole } from '../wire/sharing'
import { factLine } from '../wording/factLine'
import { accessSourceWording, asFace, type PersonFace, type Viewer } from './people'
import { firstNameOf, namesWording } from './sharingWording'

export type ShareRow = {
  id: string
  face: PersonFace
  role: MemberRole
  kind: ShareRowKind
  name: string
  sub: string | null
  share: Share
}

type ShareRowKind = 'active' | 'waiting' | 'said_no' | 'left'

export function shareRows(shares: readonly Share[]): ShareRow[] {
  return shares.flatMap((share) => {
    const { state } = share
    return state === 'removed' ? [] : rowOf(share, state)
  })
}

function rowOf(share: Share, state: Exclude<Share['state'], 'removed'>): ShareRow {
  const { id, role } = share
  const personName = share.person?.name?.trim() || null
  const address = share.invitedEmail ?? ''
  const name = personName ?? address
  const face = { id: share.acceptedUserId ?? id, name }
  const row = { id, face, role, share }
  switch (state) {
    case 'active':
      return { ...row, kind: 'active', name, sub: (personName && address) || null }
    case 'invited':
      return { ...row, kind: 'waiting', name: address, sub: 'Waiting for them to say yes' }
    case 'declined':
      return { ...row, kind: 'said_no', name: address, sub: 'They said no' }
    case 'left':
      return {
        ...row,
        kind: 'left',
        name,
        sub: `${personName ? firstNameOf(personName) : 'They'} left`,
      }
  }
}

/** A person in the share window. */
export type PersonWithAccess = Pick<ShareRow, 'id' | 'face' | 'name' | 'sub'> & {
  /** Null for people who declined or left. */
  role: SharingRole | null
  /** The share that the owner can change here. */
  row: ShareRow | null
  /** Their access through another fendle, which can't be changed here. */
  parentAccess: Viewer | null
}

export function peopleWithAccess(
  rows: readonly ShareRow[],
  viewersThroughParent: readonly Viewer[],
): PersonWithAccess[] {
  const parentAccessOf = new Map(viewersThroughParent.map((viewer) => [viewer.userId, viewer]))
  const live = new Set(liveShareRows(rows))
  const listed = rows.flatMap((row): PersonWithAccess[] => {
    const { id, face, name, sub, share } = row
    const parentAccess = (share.acceptedUserId && parentAccessOf.get(share.acceptedUserId)) || null
    // People who declined or left, but have access through a parent fendle, are added below.
    if (!live.has(row))
      return parentAccess ? [] : [{ id, face, name, sub, role: null, row: null, parentAccess }]
    const details = factLine([sub, parentAccess && accessSourceWording(parentAccess)])
    const role = parentAccess?.role === 'editor' ? parentAccess.role : row.role
    return [{ id, face, name, sub: details, role, row, parentAccess }]
  })
  const listedAccess = new Set(listed.map(({ parentAccess }) => parentAccess))
  const unlisted = viewersThroughParent.filter((viewer) => !listedAccess.has(viewer))
  return [
    ...listed,
    ...unlisted.map((parentAccess) => ({
      id: parentAccess.userId,
      face: asFace(parentAccess),
      name: parentAccess.name?.trim() || 'Someone',
      sub: accessSourceWording(parentAccess),
      role: parentAccess.role,
      row: null,
      parentAccess,
    })),
  ]
}

function liveShareRows(rows: readonly ShareRow[]): ShareRow[] {
  return rows.filter(({ kind }) => kind === 'active' || kind === 'waiting')
}

export function namesOfShareRows(rows: readonly ShareRow[]): string[] {
  return rows.map(({ share, name }) =>
    share.person?.name?.trim() ? firstNameOf(share.person.name) : name,
  )
}

export function sharedByMeWording(shares: readonly Share[]): string {
  const names = shares
    .filter(({ state }) => state === 'active')
    .map(({ person, invitedEmail }) => firstNameOf(person?.name?.trim() || invitedEmail))
  const waiting = shares.filter(({ state }) => state === 'invited').length
  const parts = [
    ...(names.length > 0 ? [namesWording(names)] : []),
    ...(waiting > 0 ? [`${waiting} waiting to say yes`] : []),
  ]
  return parts.join(', and ') || 'Nobody'
}
