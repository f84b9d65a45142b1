import type { SignedInPerson } from '@fendles/core/wire/signIn'

/** One or two letters or digits. Empty if neither the name nor the email address has any. */
export function personInitials({ fullName, emailAddress }: Omit<SignedInPerson, 'id'>): string {
  const names = (fullName ?? '').split(/\s+/).filter(Boolean)
  const initials = firstLetter(names[0]) + firstLetter(names.slice(1).at(-1))
  return initials || firstLetter(emailAddress.split('@')[0])
}

function firstLetter(text = ''): string {
  return text.match(/[\p{L}\p{N}]/u)?.[0].toLocaleUpperCase() ?? ''
}
