import { useState } from 'react'

/** The last complete result while the next one is loading. */
export function useLatest<Row>({ data, isFetched }: { data: Row[]; isFetched: boolean }): Row[] {
  const [latest, setLatest] = useState(data)
  const hasAnswer = isFetched || data.length > 0
  if (hasAnswer && data !== latest) setLatest(data)
  return hasAnswer ? data : latest
}
