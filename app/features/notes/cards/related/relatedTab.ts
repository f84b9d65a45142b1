import { failure } from '@fendles/core/wording/failure'
import { cardTabWording } from '../noteCardKinds'

export const RELATED_FAILED = failure({ verb: 'load', object: 'related notes' })

export type RelatedState = {
  count: number
  isError: boolean
  /** The server is still looking for the first related notes. */
  isWorking: boolean
}

/** The label of the tab for related notes. Null if there is none. */
export function relatedTabWording({ count, isError, isWorking }: RelatedState): string | null {
  if (count > 0) return cardTabWording('related', count)
  if (isError) return RELATED_FAILED
  return isWorking ? 'Finding related' : null
}
