import { tablesRead } from '@fendles/client/database/tablesRead'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { savedNoteCountRead } from '@fendles/client/reads/notes/savedNotes'
import { doneTodayRead, dueTasksRead } from '@fendles/client/reads/tasks/taskReads'
import { createPacedWork } from '@fendles/client/sync/pacedWork'
import { getDeviceTimezone, zonedDayRangeForInstant } from '@fendles/core/dates/zones'
import { tasksDoneToday } from '@fendles/core/tasks/lists/doneTasks'
import { taskRowFromRead } from '@fendles/core/tasks/taskRow'
import { AppState } from 'react-native'
import { appLog } from '../../base/frame/appLog'
import type { UpkeepJob } from '../../base/library/createPhoneRuntime'
import { whenDownloaded } from '../../base/library/whenDownloaded'
import { clockNow } from '../../base/platform/clock/clock'
import { widget } from '../../base/platform/widget/widget'
import { getWidgetKey } from '../../base/platform/widget/widgetKey'
import { widgetDay } from './widgetDay'

/**
 * While the app is open, update the widget at most once a minute: typing in a note also changes the
 * tables from which tasks are read, but nobody sees the widget then.
 */
const PACE = { restMs: 60_000, retryFirstMs: 5000, retryMaxMs: 3600_000 }
/** The tables that the query reads. They are the same for any time and zone. */
const TABLES = tablesRead(dueTasksRead(0, 'UTC').sql)

export const updateWidget: UpkeepJob = (client) => {
  const port = widget
  if (port === null) return () => {}
  // While the library is still being downloaded, the widget would wrongly say that there is nothing to do.
  const isWhole = () => client.status.getSnapshot().firstLoadComplete
  let isOver = false

  async function show(): Promise<void> {
    try {
      const days = await readDays(client)
      // Without this key, the app asks for confirmation before it starts to record from the widget.
      const key = await getWidgetKey().catch(() => null)
      if (!isOver) port?.show(days, key)
    } catch (error) {
      if (!isOver) appLog.warn('widget.show', { cause: String(error) })
      throw error
    }
  }

  const pacedUpdate = createPacedWork(show, PACE)
  const ask = () => {
    if (isWhole()) pacedUpdate.ask()
  }
  const leaving = AppState.addEventListener('change', (state) => {
    if (state !== 'background') ask()
    // `show` has already logged the error, and is tried again later.
    else if (isWhole()) pacedUpdate.now().catch(() => {})
  })
  const stops = [
    client.db.onChange(TABLES, ask),
    whenDownloaded(client, ask),
    () => leaving.remove(),
  ]
  return () => {
    isOver = true
    for (const stop of stops) stop()
    void pacedUpdate.stop()
    port.clear()
  }
}

/** Includes tomorrow, so that the widget is right then even if the app isn't opened. */
async function readDays({ db }: LibraryClient) {
  const zone = getDeviceTimezone()
  const now = clockNow()
  const range = zonedDayRangeForInstant(now, zone)
  const tomorrow = range.end
  const open = (await readOnce(db, dueTasksRead(tomorrow, zone))).map(taskRowFromRead)
  const done = tasksDoneToday(await readOnce(db, doneTodayRead(now, zone)), now, zone)
  const [saved] = await readOnce(db, savedNoteCountRead(range))
  const today = { open, done, savedNotes: saved?.n ?? 0, now, zone }
  return [
    { from: new Date(now), day: widgetDay(today) },
    {
      from: new Date(tomorrow),
      day: widgetDay({ ...today, done: [], savedNotes: 0, now: tomorrow }),
    },
  ]
}
