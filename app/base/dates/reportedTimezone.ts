import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readAccountZone, ZONE_REPORT_FACT } from '@fendles/client/reads/accountZone'
import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { readFact, writeFact } from '../library/libraryFacts'
import { phoneClientIfOpen } from '../library/phoneClient'
import { parseFacts } from '../platform/deviceFactsFile'

/** What the server last accepted, and when the phone last checked. */
export type TzReportState = {
  timezone: string | null
  locale: string | null
  checkedAt: string | null
}

/** The account's zone, or the phone's own before there is one. */
export async function resolveReportedTimezone(): Promise<string> {
  const library = phoneClientIfOpen()
  return library ? readAccountZone(library.db) : getDeviceTimezone()
}

/** A record that can't be read counts as none, so the next check reports afresh. */
export async function readTzReportState(library: LibraryClient): Promise<TzReportState> {
  const fields = parseFacts((await readFact(ZONE_REPORT_FACT, library)) ?? '')
  return {
    timezone: fields?.get('timezone') ?? null,
    locale: fields?.get('locale') ?? null,
    checkedAt: fields?.get('checkedAt') ?? null,
  }
}

export async function writeTzReportState(
  library: LibraryClient,
  { timezone, locale, checkedAt }: TzReportState,
): Promise<void> {
  const record = { timezone, locale: locale ?? undefined, checkedAt }
  await writeFact(ZONE_REPORT_FACT, JSON.stringify(record), library)
}
