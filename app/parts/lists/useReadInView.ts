import type { Read } from '@fendles/client/reads/makeRead'
import { useState } from 'react'
import { useLatest } from '../../base/library/useLatest'
import { useRead } from '../../base/library/useRead'

/** Reads the visible rows, one query at a time, so that rows scrolled past quickly aren't read. */
export function useReadInView<Id extends string, Row>(
  ids: readonly Id[],
  readOf: (ids: readonly Id[]) => Read<Row>,
): Row[] {
  const [requestedIds, setRequestedIds] = useState(ids)
  const read = useRead(readOf(requestedIds))
  const hasResult = read.isFetched || read.data.length > 0
  if (hasResult && String(requestedIds) !== String(ids)) setRequestedIds(ids)
  return useLatest(read)
}
