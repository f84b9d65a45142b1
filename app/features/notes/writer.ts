import type { SignedInPerson } from '@fendles/core/wire/signIn'
import { PIGMENTS, pigments } from '@fendles/design/pigments'

/** How others see this person's caret. Each keeps one colour, on all their devices. */
export function writerOf({ id, fullName, emailAddress }: SignedInPerson) {
  const sum = [...id].reduce((total, character) => total + character.charCodeAt(0), 0)
  const pigment = PIGMENTS[sum % PIGMENTS.length] ?? PIGMENTS[0]
  return { name: fullName ?? emailAddress, color: pigments[pigment].fill }
}
