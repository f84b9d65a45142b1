import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { parseFacts } from '../preferences/deviceFactsFile'
import { PhoneClientNotOpenError } from '../preferences/preferences'
import { type LibraryFacts, libraryFacts } from './libraryFacts'

export const SYNC_STATE_TZ_REPORT_KEY = 'tz_report'

/** What the server last accepted, and when the phone last checked. */
export type TzReportState = {
  timezone: string | null
  locale: string | null
  checkedAt: string | null
}

/** The account's zone, or the phone's own before there is one. */
export async function resolveReportedTimezone(): Promise<string> {
  try {
    const { timezone } = await readTzReportState(libraryFacts())
    return timezone ?? getDeviceTimezone()
  } catch (error) {
    if (error instanceof PhoneClientNotOpenError) return getDeviceTimezone()
    throw error
  }
}

/** A record that can't be read counts as none, so the next check reports afresh. */
export async function readTzReportState(facts: LibraryFacts): Promise<TzReportState> {
  const fields = parseFacts((await facts.readFact(SYNC_STATE_TZ_REPORT_KEY)) ?? '')
  return {
    timezone: fields?.get('timezone') ?? null,
    locale: fields?.get('locale') ?? null,
    checkedAt: fields?.get('checkedAt') ?? null,
  }
}

export async function writeTzReportState(
  facts: LibraryFacts,
  { timezone, locale, checkedAt }: TzReportState,
): Promise<void> {
  const record = { timezone, locale: locale ?? undefined, checkedAt }
  await facts.writeFact(SYNC_STATE_TZ_REPORT_KEY, JSON.stringify(record))
}
