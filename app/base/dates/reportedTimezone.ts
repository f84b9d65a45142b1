import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readFact, writeFact } from '../library/libraryFacts'
import { parseFacts } from '../platform/device-storage/phoneFactsFile'

export const ZONE_REPORT_FACT = 'tz_report'

/** What the server last accepted, and when the app last checked whether to send a new report. */
export type TzReportState = {
  timezone: string | null
  locale: string | null
  checkedAt: string | null
}

/** Invalid data counts as nothing reported, so the next check sends a new report. */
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
