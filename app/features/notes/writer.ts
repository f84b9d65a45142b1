import { personStation } from '@fendles/core/fendles/personStation'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { SignedInPerson } from '@fendles/core/wire/signIn'
import { pigments } from '@fendles/design/pigments'

/** How others see this person's caret. */
export function writerOf({ fullName, emailAddress }: SignedInPerson, account: AccountId) {
  return { name: fullName ?? emailAddress, color: writerColour(account) }
}

/** Caret, face and changes of a person have one colour, for everybody and on all devices. */
export const writerColour = (id: AccountId) => pigments[personStation(id)].fill
