import { areFendlesShared, isSharingOn } from '@fendles/core/wire/sharingStatus'
import { useMe } from '../../base/person/personRecord'

/**
 * Whether the person can share notes. Until the server has said so they can: a phone that starts
 * without a network would lose sight of what others share.
 */
export function useSharingOn(): boolean {
  const { data: person } = useMe()
  return person === undefined || isSharingOn(person.sharing)
}

/** Whether they can share fendles too. */
export function useFendlesOn(): boolean {
  const { data: person } = useMe()
  return person === undefined || areFendlesShared(person.sharing)
}
