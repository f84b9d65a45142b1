import { personStation } from '@fendles/core/fendles/personStation'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { SignedInPerson } from '@fendles/core/wire/signIn'
import { pigments } from '@fendles/design/pigments'

/** How this person's cursor appears to others. */
export function writerOf({ fullName, emailAddress }: SignedInPerson, account: AccountId) {
  return { name: fullName ?? emailAddress, color: writerColour(account) }
}

/** A person's cursor, avatar and changes have the same colour on all devices. */
export const writerColour = (id: AccountId) => pigments[personStation(id)].fill
