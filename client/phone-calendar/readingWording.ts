import { dayDiffInZone } from '@fendles/core/dates/zones'
import type { ReadingFailure, ReadingState } from './readingFacts'

const MINUTE_MS = 60_000
const HOUR_MS = 3_600_000

export function readingWording({ count, saving }: Pick<ReadingState, 'count' | 'saving'>): string {
  if (saving && saving.total > 0) {
    const done = Math.min(Math.max(saving.done, 0), saving.total)
    return `Saving your events… ${withSeparators(done)} of ${withSeparators(saving.total)}`
  }
  if (count === null || count < 0) return 'Reading your calendars…'
  return `Reading your calendars… ${withSeparators(count)} ${count === 1 ? 'event' : 'events'}`
}

export function refreshedWording(
  finishedAt: string | null,
  now: number,
  zone: string,
): string | null {
  const finished = finishedAt === null ? Number.NaN : Date.parse(finishedAt)
  if (Number.isNaN(finished)) return null
  return `Refreshed ${agoWording(finished, now, zone)}`
}

/** When the text of `refreshedWording` can change, apart from midnight. */
export function timesToUpdateRefreshedWording(finishedAt: string | null): number[] {
  const finished = finishedAt === null ? Number.NaN : Date.parse(finishedAt)
  if (Number.isNaN(finished)) return []
  const minutes = Array.from({ length: 59 }, (_, index) => (index + 1) * MINUTE_MS)
  const hours = Array.from({ length: 24 }, (_, index) => (index + 1) * HOUR_MS)
  return [...minutes, ...hours].map((ms) => finished + ms)
}

function agoWording(time: number, now: number, zone: string): string {
  const ago = now - time
  if (ago < MINUTE_MS) return 'just now'
  if (ago < HOUR_MS) return `${Math.floor(ago / MINUTE_MS)} min ago`
  const days = dayDiffInZone(time, now, zone)
  const hours = Math.floor(ago / HOUR_MS)
  if (days === 0) return hours === 1 ? '1 hour ago' : `${hours} hours ago`
  if (days === 1) return 'yesterday'
  const format = (parts: Intl.DateTimeFormatOptions) =>
    new Intl.DateTimeFormat('en-GB', { timeZone: zone, ...parts }).format(time)
  if (days < 7) return format({ weekday: 'long' })
  return `${format({ day: 'numeric' })} ${format({ month: 'short' }).slice(0, 3)}`
}

export type FailureWording = {
  text: string
  action: 'try_again' | 'open_settings'
  actionLabel: string
}

/** The keys are a failure's `reason`, or `reason/detail` if the detail has its own message. */
const FAILURES: Record<string, string> = {
  'unknown/interrupted': 'The last read was interrupted.',
  'store/no_calendars': 'Couldn’t read your calendars. Try again.',
  'write/whole_series': 'A change to a whole series reached only one event.',
  permission: 'Fendles can’t see your calendars. Allow it in Settings.',
  store: 'Apple Calendar didn’t answer.',
  write: 'A change you made couldn’t be saved to Apple Calendar.',
  guarded: 'Many events vanished at once, so Fendles kept them. It will look again.',
}

export function failureWording(failure: ReadingFailure): FailureWording
export function failureWording(failure: ReadingFailure | null): FailureWording | null
export function failureWording(failure: ReadingFailure | null): FailureWording | null {
  if (failure === null) return null
  const { reason, detail } = failure
  const text =
    FAILURES[`${reason}/${detail}`] ??
    FAILURES[reason] ??
    'Something went wrong reading Apple Calendar.'
  return reason === 'permission'
    ? { text, action: 'open_settings', actionLabel: 'Open Settings' }
    : { text, action: 'try_again', actionLabel: 'Try again' }
}

function withSeparators(n: number): string {
  return n.toLocaleString('en-US')
}
