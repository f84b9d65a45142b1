import type { MemberRole, Share, SharingRole } from '../wire/sharing'
import { SEPARATOR } from '../wording/typography'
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
  above: Viewer | null
}

export function peopleWithAccess(
  rows: readonly ShareRow[],
  fromAbove: readonly Viewer[],
): PersonWithAccess[] {
  const aboveOf = new Map(fromAbove.map((viewer) => [viewer.userId, viewer]))
  const live = new Set(liveShareRows(rows))
  const listed = rows.flatMap((row): PersonWithAccess[] => {
    const { id, face, name, sub, share } = row
    const above = (share.acceptedUserId && aboveOf.get(share.acceptedUserId)) || null
    if (!live.has(row)) return above ? [] : [{ id, face, name, sub, role: null, row: null, above }]
    const details = [sub, above && accessSourceWording(above)].filter((text) => text !== null)
    const role = above?.role === 'editor' ? above.role : row.role
    return [{ id, face, name, sub: details.join(SEPARATOR) || null, role, row, above }]
  })
  const listedAbove = new Set(listed.map(({ above }) => above))
  const onlyAbove = fromAbove.filter((viewer) => !listedAbove.has(viewer))
  return [
    ...listed,
    ...onlyAbove.map((above) => ({
      id: above.userId,
      face: asFace(above),
      name: above.name?.trim() || 'Someone',
      sub: accessSourceWording(above),
      role: above.role,
      row: null,
      above,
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
