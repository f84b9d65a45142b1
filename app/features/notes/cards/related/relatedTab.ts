import { failure } from '@fendles/core/wording/failure'
import { cardTabWording } from '../noteCardKinds'

export const RELATED_FAILED = failure({ verb: 'load', object: 'related notes' })

export type RelatedState = {
  count: number
  isError: boolean
  isWorking: boolean
}

/** Null hides the tab. */
export function relatedTabWording({ count, isError, isWorking }: RelatedState): string | null {
  if (count > 0) return cardTabWording('related', count)
  if (isError) return RELATED_FAILED
  return isWorking ? 'Finding related' : null
}
