import { openTestLibrary, TEST_USER } from '@fendles/client/database/testLibrary'
import { addRows, thingRow } from '@fendles/client/database/testRows'
import {
  calendarConnectionsOf,
  calendarConnectionsRead,
} from '@fendles/client/reads/events/calendarConnections'
import { eventFromRead, eventWithSeriesRead } from '@fendles/client/reads/events/eventReads'
import { eventsInRangeRead } from '@fendles/client/reads/events/eventsInRange'
import { fendleTreeRead } from '@fendles/client/reads/fendles/fendleTree'
import { readOnce } from '@fendles/client/reads/makeRead'
import { unpackRows } from '@fendles/client/reads/packedRead'
import { runWrite, type Write } from '@fendles/client/writes/runWrite'
import { repeatEngine } from '@fendles/core/events/repeats/repeatEngine'
import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import { things } from '@fendles/core/schema/things'
import { eventsInRange } from './calendarEvents'
import { type EventAddress, eventOnPage } from './eventOnPage'

export const BERLIN = 'Europe/Berlin'

const engine = { ...repeatEngine, cache: repeatEngine.createOccurrenceCache() }

type EventRow = Partial<Parameters<typeof thingRow>[0]> & { id: string }

/** The event's name is the same as its id. */
export const timed = (id: string, starts_at: string, ends_at: string | null = null): EventRow => ({
  id,
  starts_at,
  ends_at,
  timezone: BERLIN,
})

export async function openTestCalendar() {
  const db = await openTestLibrary()

  const readContext = async () => ({
    engine,
    fendles: buildFendleTree(await readOnce(db, fendleTreeRead())),
    connections: calendarConnectionsOf(await readOnce(db, calendarConnectionsRead())),
  })

  return {
    db,
    addEvents: (...rows: EventRow[]) =>
      addRows(
        db,
        things,
        rows.map((row) => thingRow({ kind: 'event', ...row })),
      ),
    async readDays(from: string, to = from, zone = BERLIN) {
      const range = { from, to }
      const rows = unpackRows(await readOnce(db, eventsInRangeRead(range))).map(eventFromRead)
      const read = eventsInRange(rows, { range, zone, ...(await readContext()) })
      return { ...read, events: [...new Set([...read.byDay.values()].flat())] }
    },
    async readEvent(address: EventAddress, now = new Date('2026-05-04T08:00:00Z')) {
      const rows = (await readOnce(db, eventWithSeriesRead(address.eventId))).map(eventFromRead)
      return eventOnPage(rows, { address, now, zone: BERLIN, ...(await readContext()) })
    },
    write: <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
      runWrite(db, change, args, { userId: TEST_USER }),
  }
}
