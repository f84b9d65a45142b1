import { failure } from '@fendles/core/wording/failure'

export const REMINDER_WORDING = {
  /** Every setting that couldn't be changed says so. */
  failed: failure({ verb: 'save', object: 'that change' }),
  refused: 'Notifications are turned off for Fendles',
}
