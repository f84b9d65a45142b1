import type { Read } from '@fendles/client/reads/makeRead'
import { useState } from 'react'
import { useLatest } from './useLatest'
import { type ReadResult, useRead } from './useRead'

const FIRST_ROWS = 50
/** More than any library has. */
const ALL_ROWS = 2 ** 31 - 1

type GrowingRead<Row> = ReadResult<Row[]> & {
  /** The end of the list hasn't been read yet. */
  hasMore: boolean
  readMore(): void
  readAll(): void
}

/** Reads a long list in steps as the person scrolls. */
export function useGrowingRead<Row>(readFirst: (limit: number) => Read<Row>): GrowingRead<Row> {
  const [limit, setLimit] = useState(FIRST_ROWS)
  const read = useRead(readFirst(limit))
  const data = useLatest(read)
  return {
    ...read,
    data,
    hasMore: !read.isError && (!read.isRead || read.data.length === limit),
    readMore: () => {
      if (read.data.length === limit) setLimit(2 * limit)
    },
    readAll: () => setLimit(ALL_ROWS),
  }
}
