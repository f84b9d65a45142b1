import type { Read } from '@fendles/client/reads/makeRead'
import { useState } from 'react'
import { useLatest } from './useLatest'
import { type ReadResult, useRead } from './useRead'

const FIRST_ROWS = 50

type GrowingRead<Row> = ReadResult<Row[]> & {
  /** Call this at the end of the list to load more. */
  readMore(): void
}

/** Reads a long list in steps as the person scrolls. The current rows stay visible while more are loaded. */
export function useGrowingRead<Row>(readFirst: (limit: number) => Read<Row>): GrowingRead<Row> {
  const [limit, setLimit] = useState(FIRST_ROWS)
  const read = useRead(readFirst(limit))
  const data = useLatest(read)
  return {
    ...read,
    data,
    readMore: () => {
      if (read.data.length === limit) setLimit(2 * limit)
    },
  }
}
