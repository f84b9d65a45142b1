import { failure } from '@fendles/core/wording/failure'
import { succeedsOrTells } from '../../base/frame/succeedsOrTells'

const NOT_CHANGED = failure({ verb: 'change', object: 'that', still: 'try again' })

/** Does what the person wants of the connection, or tells them that it failed. */
export function changeConnection(change: Promise<unknown>): Promise<boolean> {
  return succeedsOrTells(change, NOT_CHANGED)
}
