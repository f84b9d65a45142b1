import { getDeviceTimezone, isValidZoneName } from '@fendles/core/dates/zones'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { recordOf } from '@fendles/core/values/recordOf'
import { readDeviceState } from '../database/clientState'
import type { LibraryReader } from '../database/port'

/** The device's fact that holds the zone which the server last heard of. */
export const ZONE_REPORT_FACT = 'tz_report'

/** The zone in which the account's days begin and end, or the device's own before there is one. */
export async function readAccountZone(db: LibraryReader): Promise<string> {
  const { timezone } = recordOf(parsedJson(await readDeviceState(db, ZONE_REPORT_FACT)))
  const isKnown = typeof timezone === 'string' && isValidZoneName(timezone)
  return isKnown ? timezone : getDeviceTimezone()
}
