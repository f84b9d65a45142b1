import { readLibraryFact } from '@fendles/client/database/libraryFactTable'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { createPhoneReader } from '@fendles/client/phone-calendar/phoneReader'
import { needsReading, readReadingFacts } from '@fendles/client/phone-calendar/readingFacts'
import { removeDisconnectedEvents } from '@fendles/client/phone-calendar/removeDisconnectedEvents'
import { connectCalendarReader } from '@fendles/client/phone-calendar/requestCalendarRead'
import { QUEUED_OPS_SQL } from '@fendles/client/schema/uploadQueue'
import { READ_UNDOWNLOADED_FACT } from '@fendles/client/writes/events/phoneCalendarFacts'
import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { Sql } from '@fendles/core/schema/sql'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { isSessionEnding } from '../../base/account/endSession'
import { DEV_PAGES } from '../../base/config/buildConfig'
import { appLog } from '../../base/frame/appLog'
import type { UpkeepJob } from '../../base/library/createPhoneRuntime'
import { syncFully } from '../../base/library/syncFully'
import { whenDownloaded } from '../../base/library/whenDownloaded'
import { backgroundTasks } from '../../base/platform/background/backgroundTask'
import { clockNow } from '../../base/platform/clock/clock'
import { getInstallId } from '../../base/platform/device-storage/installId'
import { phoneCalendar } from '../../base/platform/phone-calendar/phoneCalendar'
import { CALENDAR_READ_MINUTES, CALENDAR_READ_TASK } from './readCalendarInBackground'
import { shownDays } from './shownDays'

/**
 * Syncs the open library with the phone's calendar: on request, after the calendar was connected, and if the app was
 * closed before it had finished. Also removes the events of a disconnected calendar, if the person wanted that.
 */
export const keepPhoneCalendarSynced: UpkeepJob = (client) => {
  const reader = phoneCalendar && createReader(client, phoneCalendar)
  const inTurn = createSerialQueue()
  let isOver = false
  const logError = (error: unknown) => {
    if (!isOver) appLog.warn('phone_calendar.keep', { cause: String(error) })
  }

  async function removeEvents(): Promise<void> {
    // During the first download, some of the events to remove aren't here yet.
    if (isOver || !(await isDownloaded(client))) return
    await removeDisconnectedEvents({ library: client, now: clockNow, pause: afterFrame })
  }

  async function readIfDue(): Promise<void> {
    if (!reader || !(await reader.mayRead())) return
    const isDue = needsReading(await readReadingFacts(client.db))
    if (isDue && !reader.isReading()) await reader.request('connect')
  }

  const queueRemoval = () => void inTurn(removeEvents).catch(logError)
  const queueReading = () => void inTurn(readIfDue).catch(logError)
  connectCalendarReader(reader?.request ?? null)
  // Some phones don't allow background work. The calendar is then read when a calendar screen opens.
  if (reader) backgroundTasks?.register(CALENDAR_READ_TASK, CALENDAR_READ_MINUTES).catch(() => {})
  const stops = [
    client.db.onChange(['connections', 'synced_records'], queueRemoval),
    client.db.onChange(['connections'], queueReading),
    whenDownloaded(client, () => {
      queueRemoval()
      queueReading()
    }),
  ]
  return () => {
    isOver = true
    connectCalendarReader(null)
    for (const stop of stops) stop()
    void reader?.stop()
  }
}

function createReader(client: LibraryClient, phone: NonNullable<typeof phoneCalendar>) {
  return createPhoneReader({
    library: client,
    phone,
    now: clockNow,
    zone: getDeviceTimezone,
    pause: afterFrame,
    installId: getInstallId,
    isReady: async () => (await isDownloaded(client)) && !isSessionEnding(),
    shownDays,
    async countWaiting() {
      const sql = Sql`SELECT count(*) AS n FROM ${QUEUED_OPS_SQL}`
      return (await client.db.get<{ n: number }>(sql))?.n ?? 0
    },
    send: () => client.send(),
    refresh: async () => (await syncFully(client)).kind === 'updated',
    onError: (error) => appLog.warn('phone_calendar.read', { cause: String(error) }),
  })
}

async function isDownloaded({ status, db }: LibraryClient): Promise<boolean> {
  if (status.getSnapshot().firstLoadComplete) return true
  // Pages for developers can turn this check off.
  return DEV_PAGES && (await readLibraryFact(db, READ_UNDOWNLOADED_FACT)) !== null
}

const AFTER_FRAME_MS = 8
/** Hidden pages don't draw frames. There, `afterFrame` resolves after this time. */
const NO_FRAME_MS = 64

/** Resolves just after the next frame, for work that mustn't delay drawing. */
function afterFrame(): Promise<void> {
  return new Promise((resolve) => {
    const frame = requestAnimationFrame(() => setTimeout(finish, AFTER_FRAME_MS))
    const timer = setTimeout(finish, NO_FRAME_MS)
    function finish() {
      cancelAnimationFrame(frame)
      clearTimeout(timer)
      resolve()
    }
  })
}
