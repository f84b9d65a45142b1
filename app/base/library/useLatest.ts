import { useState } from 'react'

/** What was read last, while the next read is under way. */
export function useLatest<Row>({ data, isFetched }: { data: Row[]; isFetched: boolean }): Row[] {
  const [latest, setLatest] = useState(data)
  const hasAnswer = isFetched || data.length > 0
  if (hasAnswer && data !== latest) setLatest(data)
  return hasAnswer ? data : latest
}
