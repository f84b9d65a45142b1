import { readDatePhrases } from './readDatePhrases'

/**
 * Whether a text still names the same days after an edit. "Tomorrow" then counts from when it was typed, even if the
 * rest is written after midnight. False if it names none.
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
