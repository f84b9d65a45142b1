import { failure } from '@fendles/core/wording/failure'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'

const NOT_CHANGED = failure({ verb: 'change', object: 'that', detail: 'try again' })

/** Shows an error if the change fails. Returns whether it succeeded. */
export function changeConnection(change: Promise<unknown>): Promise<boolean> {
  return succeedsOrShowsError(change, NOT_CHANGED)
}
