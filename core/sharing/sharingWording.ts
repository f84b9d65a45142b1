import { wordList } from '../wording/wordList'

export const SHARING_NEEDS_CONNECTION = 'Sharing changes need a connection.'

export function roleWording(role: string): string {
  if (role === 'owner') return 'owner'
  return role === 'editor' ? 'can edit' : 'can read'
}

export function youCanWording(role: string): string {
  return role === 'editor' ? 'You can edit it' : 'You can read it'
}

export function firstNameOf(name: string | null | undefined): string {
  return name?.trim().split(/\s+/)[0] || 'Someone'
}

/** "A", "A and B", "A, B and C", "A, B and 2 others". */
export function namesWording(names: readonly string[]): string {
  if (names.length <= 3) return wordList(names)
  return `${names.slice(0, 2).join(', ')} and ${names.length - 2} others`
}

export function firstNamesWording(names: readonly (string | null)[]): string {
  return namesWording(names.map(firstNameOf))
}

export function sharedWithWording(names: readonly string[]): string {
  return `Shared with ${namesWording(names)}`
}

export function fendleNameWording(name: string | null | undefined, unnamed = 'this fendle') {
  return name?.trim() || unnamed
}

export function ownersNoteWording(ownerName: string | null): string {
  return `${firstNameOf(ownerName)}’s note`
}

export function ownersFendleWording(ownerName: string | null): string {
  return `${firstNameOf(ownerName)}’s fendle`
}
