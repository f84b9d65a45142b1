import { failure } from '@fendles/core/wording/failure'

export const REMINDER_WORDING = {
  /** Every setting that couldn't be changed says so. */
  failed: failure({ verb: 'save', object: 'that change' }),
  refused: 'Notifications are turned off for Fendles',
}

/** Stands in a switch's place of words while nobody knows which way it is. */
export function unknownSetting(isLoading: boolean): string {
  return isLoading ? 'Reading your settings…' : 'Your settings can’t be read right now'
}
