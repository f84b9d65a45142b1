import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { readLibraryFact, writeLibraryFact } from '../database/libraryFactTable'
import { phoneCalendar } from '../writes/events/phoneCalendar'
import { REMOVAL_FACT } from '../writes/events/phoneCalendarFacts'
import { removableLinks, removePhoneEvents } from '../writes/events/removePhoneEvents'
import type { WritableLibrary } from '../writes/writableLibrary'
import { writeInBatches } from './writeInBatches'

const removalSchema = z.object({ connectionId: z.string(), at: z.string() })

type Ports = { library: WritableLibrary; now: () => number; pause: () => Promise<void> }

/**
 * Removes the events of a disconnected phone calendar if the person asked for that, unless it has been connected again.
 * Call this again whenever links to the calendar arrive: the phone may have imported events that it only sends later.
 */
export async function removeDisconnectedEvents({ library, now, pause }: Ports): Promise<void> {
  const stored = await readLibraryFact(library.db, REMOVAL_FACT)
  if (stored === null) return
  const removal = removalSchema.safeParse(parsedJson(stored)).data
  const calendar = await phoneCalendar(library.db)
  const isWanted = calendar?.id === removal?.connectionId && calendar?.status === 'disconnected'
  if (!removal || !isWanted) {
    await library.db.writeTransaction(async (tx) => {
      // Another removal may have been requested in the meantime.
      const isSame = (await readLibraryFact(tx, REMOVAL_FACT)) === stored
      if (isSame) await writeLibraryFact(tx, REMOVAL_FACT, null)
    })
    return
  }
  const links = await removableLinks(library.db, removal)
  const distances = new Map(
    links.map(({ id, syncedFields: { startsAt, startDay } }) => [
      id,
      Math.abs(Date.parse(String(startsAt ?? startDay)) - now()) || Number.MAX_VALUE,
    ]),
  )
  const nearestFirst = [...distances].sort(([, a], [, b]) => a - b).map(([id]) => id)
  await writeInBatches(nearestFirst, {
    pause,
    write: (linkIds) => library.write(removePhoneEvents, { linkIds, removal }),
  })
}
