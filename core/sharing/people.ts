import type { FendleStation } from '../fendles/stations'
import type { AccountId, FendleId } from '../ids/recordId'
import { compareNames } from '../values/compareNames'
import { compareTexts } from '../values/compareTexts'
import type { SharingPerson, SharingRole } from '../wire/sharing'
import { fendleNameWording, roleWording } from './sharingWording'

/** A person as faces draw them. */
export type PersonFace = {
  /** Of their account, or of the invitation that nobody has answered yet. */
  id: string
  name: string | null
  pictureUrl: string | null
  /** Instead of the colour that follows from the id. */
  station?: FendleStation
}

/** Somebody who sees a note or a fendle, and by what. */
export type Viewer = SharingPerson & {
  /** The fendle above that lets them in; null where the thing itself does. */
  byId: FendleId | null
  byName: string | null
}

export type PersonRow = {
  id: AccountId
  face: PersonFace
  name: string
  /** What they may do, in words. */
  role: string
  /** Where they have it from: "by House". */
  way: string | null
  isMe: boolean
}

const ROLE_RANKS: Record<SharingRole, number> = { owner: 0, editor: 1, reader: 2 }

export function asFace({ userId, name, pictureUrl }: Omit<SharingPerson, 'role'>): PersonFace {
  return { id: userId, name, pictureUrl }
}

/** Who sees a note or a fendle, the owner first. */
export function personRows(people: readonly Viewer[], me: AccountId | null): PersonRow[] {
  return people.toSorted(compareForRows).map((person) => {
    const isMe = person.userId === me
    return {
      id: person.userId,
      face: asFace(person),
      name: isMe ? 'You' : person.name?.trim() || 'Someone',
      role: roleWording(person.role),
      way: wayWording(person),
      isMe,
    }
  })
}

/** The owner needs none, and whoever has the thing itself has it from here. */
export function wayWording({ role, byId, byName }: Omit<Viewer, 'userId' | 'name'>): string | null {
  return byId === null || role === 'owner' ? null : `by ${fendleNameWording(byName, 'a fendle')}`
}

/** Those who have it by a fendle above, each with the strongest way. They keep it whatever ends here. */
export function viewersFromAbove(viewers: readonly Viewer[]): Viewer[] {
  return peopleOnce(viewers.filter(({ byId, role }) => byId !== null && role !== 'owner'))
}

function compareForRows(a: SharingPerson, b: SharingPerson): number {
  return (
    Number(b.role === 'owner') - Number(a.role === 'owner') ||
    compareNames(a.name ?? '', b.name ?? '') ||
    compareTexts(a.userId, b.userId)
  )
}

/**
 * Everybody once, where the first row of theirs stood, with the row that lets them do most.
 */
export function peopleOnce<Person extends SharingPerson>(people: Iterable<Person>): Person[] {
  const kept = new Map<AccountId, Person>()
  for (const person of people) {
    const known = kept.get(person.userId) ?? person
    kept.set(person.userId, {
      ...(ROLE_RANKS[person.role] < ROLE_RANKS[known.role] ? person : known),
      name: known.name ?? person.name,
      pictureUrl: known.pictureUrl ?? person.pictureUrl,
    })
  }
  return [...kept.values()]
}
