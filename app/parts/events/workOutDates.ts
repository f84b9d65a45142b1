import type { StoredEvent } from '@fendles/client/reads/events/eventReads'
import type { DayRange } from '@fendles/core/dates/dayRange'
import { groupBy } from '@fendles/core/values/groupBy'
import { queryClient } from '../../base/library/queryClient'
import { repeatEngineQuery } from './useRepeatEngine'

/** So many series are a matter of a few milliseconds, also on a slow phone. */
const SLICE = 10

type Options = { range: DayRange; zone: string; signal: AbortSignal }

/** Works out the dates of series before a screen asks for them, while people go on with theirs. */
export async function workOutDates(
  rows: readonly StoredEvent[],
  { range, zone, signal }: Options,
): Promise<void> {
  const series = rows.filter(({ repeatRule }) => repeatRule !== null)
  if (series.length === 0) return
  await queryClient.prefetchQuery(repeatEngineQuery)
  const engine = queryClient.getQueryData(repeatEngineQuery.queryKey)
  // It couldn't be loaded. The screen tries again, and says so.
  if (!engine) return
  const dateRows = groupBy(rows, ({ occurrenceOf }) => occurrenceOf)
  for (let start = 0; start < series.length && !signal.aborted; start += SLICE) {
    engine.eventDatesInRange({
      rows: series
        .slice(start, start + SLICE)
        .flatMap((one) => [one, ...(dateRows.get(one.id) ?? [])]),
      fromDay: range.from,
      toDay: range.to,
      viewerZone: zone,
      cache: engine.cache,
    })
    await new Promise((resolve) => setTimeout(resolve))
  }
}
