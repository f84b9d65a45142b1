import type { FendleStation } from '../fendles/stations'
import type { AccountId } from '../ids/recordId'
import { compareNames } from '../values/compareNames'
import { compareTexts } from '../values/compareTexts'
import type { SharingPerson, SharingRole } from '../wire/sharing'
import { roleWording } from './sharingWording'

/** A person as faces draw them. */
export type PersonFace = {
  /** Of their account, or of the invitation that nobody has answered yet. */
  id: string
  name: string | null
  pictureUrl: string | null
  /** Instead of the colour that follows from the id. */
  station?: FendleStation
}

export type PersonRow = {
  id: AccountId
  face: PersonFace
  name: string
  /** What they may do, in words. */
  role: string
  isMe: boolean
}

const ROLE_RANKS: Record<SharingRole, number> = { owner: 0, editor: 1, reader: 2 }

export function asFace({ userId, name, pictureUrl }: Omit<SharingPerson, 'role'>): PersonFace {
  return { id: userId, name, pictureUrl }
}

/** Who sees a note or a fendle, the owner first. */
export function personRows(people: readonly SharingPerson[], me: AccountId | null): PersonRow[] {
  return people.toSorted(compareForRows).map((person) => {
    const isMe = person.userId === me
    return {
      id: person.userId,
      face: asFace(person),
      name: isMe ? 'You' : person.name?.trim() || 'Someone',
      role: roleWording(person.role),
      isMe,
    }
  })
}

function compareForRows(a: SharingPerson, b: SharingPerson): number {
  return (
    Number(b.role === 'owner') - Number(a.role === 'owner') ||
    compareNames(a.name ?? '', b.name ?? '') ||
    compareTexts(a.userId, b.userId)
  )
}

/**
 * Everybody once, where the first row of theirs stood, with the most that any of their rows lets
 * them do.
 */
export function peopleOnce(people: Iterable<SharingPerson>): SharingPerson[] {
  const kept = new Map<AccountId, SharingPerson>()
  for (const person of people) {
    const known = kept.get(person.userId) ?? person
    kept.set(person.userId, {
      userId: person.userId,
      name: known.name ?? person.name,
      pictureUrl: known.pictureUrl ?? person.pictureUrl,
      role: ROLE_RANKS[person.role] < ROLE_RANKS[known.role] ? person.role : known.role,
    })
  }
  return [...kept.values()]
}
