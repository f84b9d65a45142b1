import { daysAgoPhrase } from '@fendles/core/dates/daysAgoPhrase'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { LookUpAgainAnswer } from '@fendles/core/wire/lookUpAgain'

const FRESH_DAYS = 14

export type CheckPhase = 'idle' | 'checking' | 'done' | 'failed'

/** The phase after a check. Stays `last` if the server skipped it because of a recent check. */
export function phaseAfter(answer: LookUpAgainAnswer, last: CheckPhase): CheckPhase {
  switch (answer.status) {
    case 'price_checked':
      return ['written', 'person_set'].includes(answer.price.status) ? 'done' : 'failed'
    // `providers` are the services on which a film can be watched.
    case 'matched':
    case 'providers_checked':
      return ['written', 'cleared', 'none_listed'].includes(answer.providers.status)
        ? 'done'
        : 'failed'
    case 'just_checked':
      return last
    default:
      return 'failed'
  }
}

/** Not rounded. Null if the time is unknown. */
export function daysSince(time: string | null | undefined, now: Date): number | null {
  const at = time ? Date.parse(time) : Number.NaN
  return Number.isNaN(at) ? null : (now.getTime() - at) / DAY_MS
}

type Checked = {
  phase: CheckPhase
  /** Since the last successful check. */
  days: number
  /** Why the information may be outdated: "prices change". */
  clause: string
  /** The date of the last successful check: "5 Mar". */
  lastGoodDay: string
}

export function freshnessNote({ phase, days, clause, lastGoodDay }: Checked): string {
  if (phase === 'done') return 'Checked just now'
  if (phase === 'failed') {
    return `Couldn’t check just now — showing what we had on ${lastGoodDay}`
  }
  return days > FRESH_DAYS
    ? `Last checked ${daysAgoPhrase(days)} — this may have changed`
    : `Checked ${daysAgoPhrase(days)} — ${clause}`
}

type AsOf =
  | { kind: 'checked'; days: number }
  /** The date when the page disappeared or the product was bought: "5 Mar". */
  | { kind: 'source-gone' | 'purchased'; day: string }

/** A short form in capitals: "CHECKED 3 DAYS AGO". Not used by any screen yet. */
export function asOfLine(asOf: AsOf): string {
  if (asOf.kind === 'checked') return `CHECKED ${daysAgoPhrase(asOf.days).toUpperCase()}`
  const day = asOf.day.toUpperCase()
  return asOf.kind === 'purchased' ? `PURCHASED ${day}` : `SOURCE GONE · ${day}`
}
