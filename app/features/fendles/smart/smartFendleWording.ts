import type { Decision } from '@fendles/core/wording/decision'

export const SAVE_FAILED = 'Couldn’t save these filters. Your changes are still here.'
export const DELETE_FAILED = 'Couldn’t delete this smart fendle. Try again.'

export function deleteSmartFendleQuestion(name: string): Decision {
  return {
    title: `Delete ${name}?`,
    body: 'Only the saved filters are deleted. All notes stay in your library.',
    buttons: [
      { label: 'Cancel', style: 'cancel' },
      { label: 'Delete smart fendle', style: 'destructive' },
    ],
  }
}
