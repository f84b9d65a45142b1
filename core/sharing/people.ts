import type { AccountId, FendleId } from '../ids/recordId'
import { compareNames } from '../values/compareNames'
import { compareTexts } from '../values/compareTexts'
import type { SharingRole } from '../wire/sharing'
import { fendleNameWording, roleWording } from './sharingWording'

export type SharingPerson = { userId: AccountId; name: string | null; role: SharingRole }

/** What is needed to draw a person's avatar. */
export type PersonFace = {
  /** The id of the account, or of the invitation if it wasn't accepted. */
  id: string
  name: string | null
}

/** A person with access to a note or fendle, and where their access comes from. */
export type Viewer = SharingPerson & {
  /** The fendle through which they have access. Null for direct access. */
  byId: FendleId | null
  byName: string | null
}

export type PersonRow = {
  id: AccountId
  face: PersonFace
  name: string
  role: string
  accessSource: string | null
  isMe: boolean
}

const ROLE_RANKS: Record<SharingRole, number> = { owner: 0, editor: 1, reader: 2 }

export function asFace({ userId, name }: Omit<SharingPerson, 'role'>): PersonFace {
  return { id: userId, name }
}

export function personRows(people: readonly Viewer[], me: AccountId | null): PersonRow[] {
  return people.toSorted(compareForRows).map((person) => {
    const isMe = person.userId === me
    return {
      id: person.userId,
      face: asFace(person),
      name: isMe ? 'You' : person.name?.trim() || 'Someone',
      role: roleWording(person.role),
      accessSource: accessSourceWording(person),
      isMe,
    }
  })
}

/** "by House" for access through the fendle "House". Null for direct access and the owner. */
export function accessSourceWording({
  role,
  byId,
  byName,
}: Omit<Viewer, 'userId' | 'name'>): string | null {
  return byId === null || role === 'owner' ? null : `by ${fendleNameWording(byName, 'a fendle')}`
}

/** People with access through a parent fendle keep it even if this note or fendle itself is no longer shared. */
export function viewersThroughParent(viewers: readonly Viewer[]): Viewer[] {
  return dedupePeople(viewers.filter(({ byId, role }) => byId !== null && role !== 'owner'))
}

function compareForRows(a: SharingPerson, b: SharingPerson): number {
  return (
    Number(b.role === 'owner') - Number(a.role === 'owner') ||
    compareNames(a.name ?? '', b.name ?? '') ||
    compareTexts(a.userId, b.userId)
  )
}

/** Each person stays where they first appear, with their highest role. */
export function dedupePeople<Person extends SharingPerson>(people: Iterable<Person>): Person[] {
  const kept = new Map<AccountId, Person>()
  for (const person of people) {
    const earlier = kept.get(person.userId) ?? person
    kept.set(person.userId, {
      ...(ROLE_RANKS[person.role] < ROLE_RANKS[earlier.role] ? person : earlier),
      name: earlier.name ?? person.name,
    })
  }
  return [...kept.values()]
}
