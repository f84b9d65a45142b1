import { canShareFendles, isSharingOn } from '@fendles/core/wire/sharingStatus'
import { useMe } from '../../base/person/personRecord'

/**
 * Whether sharing is on for this person. True until the server says otherwise, so that a phone that starts offline
 * still shows what others share.
 */
export function useSharingOn(): boolean {
  const { data: person } = useMe()
  return person === undefined || isSharingOn(person.sharing)
}

export function useCanShareFendles(): boolean {
  const { data: person } = useMe()
  return person === undefined || canShareFendles(person.sharing)
}
