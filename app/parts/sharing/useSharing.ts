import { canShareFendles, isSharingOn } from '@fendles/core/wire/sharingStatus'
import { useMe } from '../../base/person/personRecord'

/**
 * Whether the person can share notes. True until the server says no. Otherwise a phone that starts offline would hide
 * what others share.
 */
export function useSharingOn(): boolean {
  const { data: person } = useMe()
  return person === undefined || isSharingOn(person.sharing)
}

export function useCanShareFendles(): boolean {
  const { data: person } = useMe()
  return person === undefined || canShareFendles(person.sharing)
}
