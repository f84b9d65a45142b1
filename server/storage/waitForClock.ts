import { existsSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { DAY_MS } from '@fendles/core/dates/zones'

const CHECK_INTERVAL_MS = 1000
/** Then the server starts anyway. It may have been the earlier date that was wrong. */
const MAX_WAIT_MS = 10 * 60_000

/**
 * Waits if the computer's date is before the last change of the database. After a power cut, some computers start with a
 * date long past, until they get the right one from the network. Devices send their changes at once, which would all get
 * that date, and notes deleted then would soon be removed for good.
 */
export async function waitForClock(dataFolder: string): Promise<void> {
  const database = join(dataFolder, 'server.db')
  // Also false if the server may not read the folder, which `startServer` then reports.
  if (!existsSync(database)) return
  // Clocks may differ by a few hours, for example if the folder comes from another computer.
  const earliest = statSync(database).mtimeMs - DAY_MS
  if (Date.now() >= earliest) return
  console.warn(
    `This computer’s date is ${dateOf(Date.now())}, but the database was changed on ${dateOf(earliest + DAY_MS)}. The server starts as soon as the date is corrected. If it is already right, the server starts in ten minutes.`,
  )
  const end = performance.now() + MAX_WAIT_MS
  while (Date.now() < earliest && performance.now() < end) await setTimeout(CHECK_INTERVAL_MS)
}

const dateOf = (time: number) => new Date(time).toISOString().slice(0, 10)
