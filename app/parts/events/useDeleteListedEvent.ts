import {
  calendarConnectionsOf,
  calendarConnectionsRead,
} from '@fendles/client/reads/events/calendarConnections'
import {
  eventFromRead,
  eventWithSeriesRead,
  type StoredEvent,
} from '@fendles/client/reads/events/eventReads'
import { readOnce } from '@fendles/client/reads/makeRead'
import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import type { ThingId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { activeTimezone } from '../../base/dates/useActiveTimezone'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { queryClient } from '../../base/library/queryClient'
import { useClient } from '../../base/library/useClient'
import { clockNow } from '../../base/platform/clock/clock'
import { deleteThingWithUndo } from '../things/thingChanges'
import { repeats } from './calendarEvents'
import { useEventActions } from './eventActions'
import { eventOnPage } from './eventOnPage'
import { repeatEngineQuery } from './useRepeatEngine'

/**
 * Deletes an event that is shown in a list. The row of a repeating event shows its current or next
 * occurrence, so the person is asked whether to delete only that one or all.
 */
export function useDeleteListedEvent() {
  const client = useClient()
  const { remove } = useEventActions()
  return async (listed: { thingId: ThingId; name: string }): Promise<void> => {
    const { thingId: eventId } = listed
    const rows = (await readOnce(client.db, eventWithSeriesRead(eventId))).map(eventFromRead)
    const loading = loadEngineFor(rows)
    if (!(await succeedsOrShowsError(loading, NOT_DELETED))) return
    const connections = await readOnce(client.db, calendarConnectionsRead())
    const event = eventOnPage(rows, {
      address: { eventId },
      now: new Date(clockNow()),
      zone: activeTimezone(),
      engine: await loading,
      // Deleting doesn't need the event's fendle.
      fendles: buildFendleTree([]),
      connections: calendarConnectionsOf(connections),
    })
    if (event) await remove(event)
    // A series without any occurrences left.
    else await deleteThingWithUndo(client, listed)
  }
}

const loadEngineFor = async (rows: readonly StoredEvent[]) =>
  rows.some(repeats) ? queryClient.ensureQueryData(repeatEngineQuery) : null

const NOT_DELETED = failure({ verb: 'delete', object: 'that event', detail: 'nothing changed' })
