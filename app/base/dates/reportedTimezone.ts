import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readFact, writeFact } from '../library/libraryFacts'
import { parseFacts } from '../platform/deviceFactsFile'

/** The device's fact that holds the zone which the server last heard of. */
export const ZONE_REPORT_FACT = 'tz_report'

/** What the server last accepted, and when the phone last checked. */
export type TzReportState = {
  timezone: string | null
  locale: string | null
  checkedAt: string | null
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
