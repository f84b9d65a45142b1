import { failure } from '@fendles/core/wording/failure'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'

const NOT_CHANGED = failure({ verb: 'change', object: 'that', detail: 'try again' })

/** Waits for a change to the connection with the phone's calendar, and shows an error if it fails. */
export function changeConnection(change: Promise<unknown>): Promise<boolean> {
  return succeedsOrShowsError(change, NOT_CHANGED)
}
