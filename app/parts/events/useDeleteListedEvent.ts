import {
  calendarConnectionsOf,
  calendarConnectionsRead,
} from '@fendles/client/reads/events/calendarConnections'
import { eventFromRead, eventWithSeriesRead } from '@fendles/client/reads/events/eventReads'
import { readOnce } from '@fendles/client/reads/makeRead'
import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import type { ThingId } from '@fendles/core/ids/recordId'
import { activeTimezone } from '../../base/dates/useActiveTimezone'
import { useClient } from '../../base/library/useClient'
import { clockNow } from '../../base/platform/clock'
import { deleteThingWithUndo } from '../things/thingChanges'
import { useEventActions } from './eventActions'
import { eventOnPage } from './eventOnPage'

/**
 * Deletes an event that is shown in a list. The row of a repeating event shows its current or next occurrence, so the
 * person is asked whether to delete only that one or all.
 */
export function useDeleteListedEvent() {
  const client = useClient()
  const { remove } = useEventActions()
  return async (listed: { thingId: ThingId; name: string }): Promise<void> => {
    const { thingId: eventId } = listed
    const rows = await readOnce(client.db, eventWithSeriesRead(eventId))
    const connections = await readOnce(client.db, calendarConnectionsRead())
    const event = eventOnPage(rows.map(eventFromRead), {
      address: { eventId },
      now: new Date(clockNow()),
      zone: activeTimezone(),
      // Makes `eventOnPage` return null for a repeating event, which is deleted below.
      engine: null,
      fendles: buildFendleTree([]),
      connections: calendarConnectionsOf(connections),
    })
    if (event) await remove(event)
    else await deleteThingWithUndo(client, listed)
  }
}
    // A series without any occurrences left.
