import type { StoredEvent } from '@fendles/client/reads/events/eventReads'
import type { DayRange } from '@fendles/core/dates/dayRange'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { groupBy } from '@fendles/core/values/groupBy'
import { queryClient } from '../../base/library/queryClient'
import { repeatEngineQuery } from './useRepeatEngine'

/** Ten series take a few milliseconds on a slow phone. Between batches, the app can respond to taps. */
const BATCH_SIZE = 10

type Options = { range: DayRange; zone: string; signal: AbortSignal }

/** Computes the occurrences of repeating events in the background, before a screen needs them. */
export async function computeOccurrences(
  rows: readonly StoredEvent[],
  { range, zone, signal }: Options,
): Promise<void> {
  const series = rows.filter(({ repeatRule }) => repeatRule !== null)
  if (series.length === 0) return
  await queryClient.prefetchQuery(repeatEngineQuery)
  const engine = queryClient.getQueryData(repeatEngineQuery.queryKey)
  // Loading failed. The screen will try again and show an error.
  if (!engine) return
  const occurrenceRows = groupBy(rows, ({ occurrenceOf }) => occurrenceOf)
  for (const batch of batchesOf(series, BATCH_SIZE)) {
    if (signal.aborted) return
    engine.occurrencesInRange({
      rows: batch.flatMap((one) => [one, ...(occurrenceRows.get(one.id) ?? [])]),
      fromDay: range.from,
      toDay: range.to,
      viewerZone: zone,
      cache: engine.cache,
    })
    await new Promise((resolve) => setTimeout(resolve))
  }
}
