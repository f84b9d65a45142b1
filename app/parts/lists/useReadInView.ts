import type { Read } from '@fendles/client/reads/makeRead'
import { useState } from 'react'
import { useLatest } from '../../base/library/useLatest'
import { useRead } from '../../base/library/useRead'

/**
 * Loads details for the visible rows only. One query at a time: when scrolling fast, the details of skipped rows
 * aren't loaded.
 */
export function useReadInView<Id extends string, Row>(
  ids: readonly Id[],
  readOf: (ids: readonly Id[]) => Read<Row>,
): Row[] {
  const [asked, setAsked] = useState(ids)
  const read = useRead(readOf(asked))
  const hasAnswer = read.isFetched || read.data.length > 0
  if (hasAnswer && String(asked) !== String(ids)) setAsked(ids)
  return useLatest(read)
}
