import { DAY_MS, getDeviceTimezone, isValidZoneName } from '@fendles/core/dates/zones'
import { phoneClient } from '../library/phoneClient'
import { readTzReportState, type TzReportState, writeTzReportState } from './reportedTimezone'

const NEW_ZONE_CHECK_INTERVAL_MS = 60_000
const RETRY_BASE_MS = 2000

type CheckReason = 'launch' | 'active'

export type TimezoneReportOptions = {
  /** The first entry has the phone's time zone. */
  getCalendars(): readonly { timeZone?: string | null }[]
  /** If the server refuses, the error has the HTTP status as `status`. */
  patchTimezone(zone: string, locale?: string): Promise<unknown>
  getDeviceLocale?(): string | null | undefined
  maxPatchAttempts?: number
  sleep?(ms: number): Promise<void>
  now?(): Date
}

type TimezoneReportResult = {
  checked: boolean
  reported: boolean
  /** The time zone that the server last accepted from this phone. */
  timezone: string | null
}

export async function reportDeviceTimezoneIfNeeded(
  reason: CheckReason,
  options: TimezoneReportOptions,
): Promise<TimezoneReportResult> {
  const now = options.now?.() ?? new Date()
  // Remembered, because another account may be open by the time a retry runs.
  const library = phoneClient()
  const stored = await readTzReportState(library)
  const zone = pickDeviceTimeZone(options.getCalendars())
  if (!isCheckDue(reason, { stored, zone, now })) {
    return { checked: false, reported: false, timezone: stored.timezone }
  }
  const accepted = await reportChanges(zone, stored, options)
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
  // Also due if the clock was set back since the last check.
  return !(elapsed >= 0) || elapsed >= (hasMoved ? NEW_ZONE_CHECK_INTERVAL_MS : DAY_MS)
}

/** Null if there was nothing to report, or if the report failed. */
async function reportChanges(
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

function isRefusal(error: unknown): boolean {
  if (typeof error !== 'object' || error === null || !('status' in error)) return false
  return typeof error.status === 'number' && error.status < 500
}

function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms))
}
