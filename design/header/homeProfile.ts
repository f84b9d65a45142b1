export type Profile = {
  imageUrl: string | null
  /** One or two letters or digits. Empty if nothing is known. */
  initials: string
}

export const UNKNOWN_PROFILE: Profile = { imageUrl: null, initials: '' }

export type AccountPerson = {
  fullName?: string | null
  firstName?: string | null
  lastName?: string | null
  email?: string | null
  imageUrl?: string | null
  /** Whether `imageUrl` is a real picture. Accounts without one have the URL of a placeholder. */
  hasImage?: boolean
}

export function homeProfile(person?: AccountPerson | null): Profile {
  if (!person) return UNKNOWN_PROFILE
  const { hasImage, imageUrl } = person
  return { imageUrl: (hasImage && imageUrl) || null, initials: initialsOf(person) }
}

function initialsOf({ firstName, lastName, fullName, email }: AccountPerson): string {
  const first = firstLetter(firstName)
  const last = firstLetter(lastName)
  if (first && last) return first + last
  const names = (fullName ?? '').split(/\s+/).filter(Boolean)
  const full = firstLetter(names[0]) + firstLetter(names.slice(1).at(-1))
  return full || first || last || firstLetter(email?.split('@')[0])
}

function firstLetter(text: string | null | undefined): string {
  return text?.match(/[\p{L}\p{N}]/u)?.[0].toLocaleUpperCase() ?? ''
}
