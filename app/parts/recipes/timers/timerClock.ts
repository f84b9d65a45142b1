import { clockNow } from '@fendles/app/base/platform/clock/clock'
import { readSteadyClock } from '@fendles/app/base/platform/clock/steadyClock'
import { getInstallId } from '@fendles/app/base/platform/device-storage/installId'
import { newId } from '@fendles/core/ids/recordId'
import type { ClockReading } from '@fendles/core/recipes/records/recordContents'
import { createCountdowns } from '@fendles/core/recipes/timers/countdowns'

/** Identifies this run of the app. In browsers, the steady clock begins at 0 again with each run. */
const processId = newId()

export const secondsLeftOf = createCountdowns()

/** Throws while the key store is locked, because this device's id can't be read then. */
export async function readTimerClock(): Promise<ClockReading> {
  const deviceId = await getInstallId()
  const { milliseconds: monotonicMilliseconds, bootId } = readSteadyClock()
  const wallTime = new Date(clockNow()).toISOString()
  return { deviceId, processId, bootId, monotonicMilliseconds, wallTime }
}
