import { alwaysComplete } from '@fendles/client/database/completeness'
import { LiveQuery } from '@fendles/client/database/liveQuery'
import type { SqlParams } from '@fendles/client/database/port'
import { createResultCache } from '@fendles/client/database/resultCache'
import { TEST_USER } from '@fendles/client/database/testLibrary'
import { addRows, rowTimes } from '@fendles/client/database/testRows'
import { connectCalendarReader } from '@fendles/client/phone-calendar/requestCalendarRead'
import { deleteEvent } from '@fendles/client/writes/events/deleteEvent'
import { runWrite } from '@fendles/client/writes/runWrite'
import { isoNow } from '@fendles/core/dates/rowTime'
import { newId } from '@fendles/core/ids/recordId'
import { UNDO_WINDOW_MS } from '@fendles/core/limits/limits'
import { connections, synced_records } from '@fendles/core/schema/calendarTables'
import { Sql } from '@fendles/core/schema/sql'
import { defaultConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { expect, test, vi } from 'vitest'
import { clearMessage, showMessage } from '../../base/frame/appMessage'
import { finishDeletingFromPhoneCalendar } from './finishDeletingFromPhoneCalendar'
import { openTestCalendar } from './testCalendar'

vi.mock('@fendles/design/motion/haptics')
vi.mock('../../base/reports/usageEvents')

test('deletes an event from the phone’s calendar once its deletion can’t be undone, even if the app restarts first', async () => {
  const { db, addEvents, write } = await openTestCalendar()
  const [connectionId, dinner, lunch] = [newId(), newId(), newId()]
  await addEvents({ id: dinner }, { id: lunch })
  const settings = { ...defaultConnectionSettings(), deleteThere: 'always' as const }
  const phone = { kind: 'device', provider: 'apple_calendar', settings, ...rowTimes }
  await addRows(db, connections, [{ id: connectionId, ...phone }])
  const copy = { connection_id: connectionId, local_table: 'entities', ...rowTimes }
  await addRows(db, synced_records, [
    { id: newId(), local_id: dinner, ...copy },
    { id: newId(), local_id: lunch, ...copy },
  ])
  const fateOf = (eventId: string) =>
    db.get(Sql`SELECT fendles_delete AS fate FROM synced_records WHERE local_id = ?`, [eventId])
  const deleteAt = (eventId: typeof dinner, ago: number) =>
    runWrite(db, deleteEvent, [{ eventId }], {
      userId: TEST_USER,
      now: () => isoNow(new Date(Date.now() - ago)),
    })
  const readPhone = vi.fn(async () => {})
  connectCalendarReader(readPhone)

  await deleteAt(dinner, UNDO_WINDOW_MS + 1000)
  const cache = createResultCache()
  const live = (sql: Sql, params?: SqlParams) =>
    new LiveQuery({ db, cache, completeness: alwaysComplete, sql, params })
  const stop = finishDeletingFromPhoneCalendar({ live, write })
  await expect.poll(() => fateOf(dinner)).toEqual({ fate: 'delete_there' })
  await expect.poll(() => readPhone).toHaveBeenCalledExactlyOnceWith('edit')

  showMessage({ kind: 'receipt', text: 'Event deleted', action: { label: 'Undo', onPress() {} } })
  await deleteAt(lunch, UNDO_WINDOW_MS)
  await new Promise((resolve) => setTimeout(resolve, 1000))
  expect(await fateOf(lunch)).toEqual({ fate: 'keep_there' })
  clearMessage()
  await expect.poll(() => fateOf(lunch)).toEqual({ fate: 'delete_there' })
  await expect.poll(() => readPhone).toHaveBeenCalledTimes(2)
  stop()
  connectCalendarReader(null)
  await db.close()
})
