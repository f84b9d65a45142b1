import { DAY_MS, getDeviceTimezone, isValidZoneName } from '@fendles/core/dates/zones'
import { phoneClient } from '../library/phoneClient'
import { readTzReportState, type TzReportState, writeTzReportState } from './reportedTimezone'

const ZONE_CHANGE_RETRY_MS = 60_000
const RETRY_BASE_MS = 2000

type CheckReason = 'launch' | 'active'

export type TimezoneReportOptions = {
  /** The phone's calendar settings; the first holds the zone that the person prefers. */
  getCalendars(): readonly { timeZone?: string | null }[]
  /** Tells the server. A refusal carries the HTTP status as `status`. */
  patchTimezone(zone: string, locale?: string): Promise<unknown>
  getDeviceLocale?(): string | null | undefined
  maxPatchAttempts?: number
  sleep?(ms: number): Promise<void>
  now?(): Date
}

type TimezoneReportResult = {
  checked: boolean
  reported: boolean
  /** The zone on record now. */
  timezone: string | null
}

/** Tells the server the phone's zone and locale when they have changed. */
export async function reportDeviceTimezoneIfNeeded(
  reason: CheckReason,
  options: TimezoneReportOptions,
): Promise<TimezoneReportResult> {
  const now = options.now?.() ?? new Date()
  // Another account may open during a retry: the record stays with the library it came from.
  const library = phoneClient()
  const stored = await readTzReportState(library)
  const zone = pickDeviceTimeZone(options.getCalendars())
  if (!isCheckDue(reason, { stored, zone, now })) {
    return { checked: false, reported: false, timezone: stored.timezone }
  }
  const accepted = await sendNews(zone, stored, options)
  const record = { ...stored, ...accepted, checkedAt: now.toISOString() }
  await writeTzReportState(library, record)
  return { checked: true, reported: accepted !== null, timezone: record.timezone }
}

function pickDeviceTimeZone([calendar]: readonly { timeZone?: string | null }[]): string {
  return calendar?.timeZone || getDeviceTimezone()
}

function isCheckDue(
  reason: CheckReason,
  { stored, zone, now }: { stored: TzReportState; zone: string; now: Date },
): boolean {
  if (reason === 'launch' || stored.checkedAt === null) return true
  const hasMoved = isValidZoneName(zone) && zone !== stored.timezone
  const elapsed = now.getTime() - Date.parse(stored.checkedAt)
  // Below zero, the clock was ahead when it checked.
  return !(elapsed >= 0) || elapsed >= (hasMoved ? ZONE_CHANGE_RETRY_MS : DAY_MS)
}

/** What the server has accepted, or null when there was nothing to tell or it couldn't be told. */
async function sendNews(
  zone: string,
  stored: TzReportState,
  options: TimezoneReportOptions,
): Promise<Pick<TzReportState, 'timezone' | 'locale'> | null> {
  if (!isValidZoneName(zone)) {
    const problem = 'device timezone is not a valid IANA identifier, skipping report:'
    console.warn(`[tz-report] ${problem}`, zone)
    return null
  }
  const locale = options.getDeviceLocale?.()?.trim() || stored.locale
  const newLocale = locale !== null && locale !== stored.locale ? locale : undefined
  if (zone === stored.timezone && newLocale === undefined) return null
  try {
    await withRetries(() => options.patchTimezone(zone, newLocale), options)
    return { timezone: zone, locale }
  } catch (error) {
    console.warn('[tz-report] failed to report device timezone, will retry next launch:', error)
    return null
  }
}

async function withRetries(
  send: () => Promise<unknown>,
  { maxPatchAttempts = 1, sleep = wait }: TimezoneReportOptions,
): Promise<void> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      await send()
      return
    } catch (error) {
      if (attempt >= maxPatchAttempts || isRefusal(error)) throw error
      await sleep(RETRY_BASE_MS * 2 ** (attempt - 1))
    }
  }
}

/** Answers below 500 stay the same however often one asks. */
function isRefusal(error: unknown): boolean {
  if (typeof error !== 'object' || error === null || !('status' in error)) return false
  return typeof error.status === 'number' && error.status < 500
}

function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms))
}
