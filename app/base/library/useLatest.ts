import { useState } from 'react'

/** Returns the previous rows until the next ones arrive. */
export function useLatest<Row>({ data, isFetched }: { data: Row[]; isFetched: boolean }): Row[] {
  const [latest, setLatest] = useState(data)
  const hasAnswer = isFetched || data.length > 0
  if (hasAnswer && data !== latest) setLatest(data)
  return hasAnswer ? data : latest
}
