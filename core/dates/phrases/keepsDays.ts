import { readDatePhrases } from './readDatePhrases'

/**
 * Whether a text still names the same days after an edit. Callers then keep the original time of writing, so that
 * "tomorrow" stays the same day if the person continues after midnight. False if the edited text names no day.
 */
export function keepsDays(before: string, after: string, now: Date): boolean {
  const days = daysIn(after, now)
  return days !== '' && days === daysIn(before, now)
}

function daysIn(text: string, now: Date): string {
  return readDatePhrases(text, { now, zone: 'UTC', isPlan: true })
    .filter(({ hasDay }) => hasDay)
    .map(({ from }) => from.day)
    .join()
}
