import type { AccountId } from '../ids/recordId'
import { asFace, type PersonFace, type SharingPerson } from './people'
import {
  firstNameOf,
  namesWording,
  ownersFendleWording,
  ownersNoteWording,
  sharedWithWording,
  youCanWording,
} from './sharingWording'

/** The line that says with whom something is shared, or who shares it. */
export type SharingLine = {
  kind: 'with' | 'by'
  faces: PersonFace[]
  words: string
  spokenLabel: string
}

/** Null for a private note. `role` says what the person may do with another person's note. */
export function noteSharingLine(
  people: readonly SharingPerson[],
  me: AccountId | null,
): (SharingLine & { role: string | null }) | null {
  const line = sharingLine(people, me, ({ name }) => ownersNoteWording(name))
  const viewer = people.find(({ userId }) => userId === me)
  return line && { ...line, role: line.kind === 'by' && viewer ? youCanWording(viewer.role) : null }
}

/** Null for a private fendle. */
export function fendleSharingLine(
  people: readonly SharingPerson[],
  me: AccountId | null,
): SharingLine | null {
  return sharingLine(people, me, (owner) => {
    const fendle = ownersFendleWording(owner.name)
    const isEditor = people.some(({ userId, role }) => userId === me && role === 'editor')
    if (!isEditor) return `${fendle}. You can read it.`
    const others = people.filter(({ userId }) => userId !== me && userId !== owner.userId)
    const names = [owner, ...others].map(({ name }) => firstNameOf(name))
    const see = names.length === 1 ? 'sees' : 'see'
    return `${fendle}. Anything you add here, ${namesWording(names)} ${see}.`
  })
}

function sharingLine(
  people: readonly SharingPerson[],
  me: AccountId | null,
  wordingForMembers: (owner: SharingPerson) => string,
): SharingLine | null {
  const owner = people.find(({ role }) => role === 'owner')
  if (!owner || me === null) return null
  if (owner.userId !== me) {
    const spokenLabel = `Shared by ${firstNameOf(owner.name)}`
    return { kind: 'by', faces: [asFace(owner)], words: wordingForMembers(owner), spokenLabel }
  }
  const others = people.filter(({ userId }) => userId !== me)
  if (others.length === 0) return null
  const words = sharedWithWording(others.map(({ name }) => firstNameOf(name)))
  return { kind: 'with', faces: others.map(asFace), words, spokenLabel: words }
}
