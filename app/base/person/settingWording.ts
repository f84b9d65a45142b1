import { failure } from '@fendles/core/wording/failure'

export const SETTING_WORDING = {
  failed: failure({ verb: 'save', object: 'that change' }),
  refused: 'Notifications are turned off for Fendles',
}

/** Shown instead of a setting's detail while its value is unknown. */
export function unknownSetting(isLoading: boolean): string {
  return isLoading ? 'Reading your settings…' : 'Your settings can’t be read right now'
}
