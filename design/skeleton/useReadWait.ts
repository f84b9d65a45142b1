import { useEffect, useState } from 'react'
import { followReadWait } from './readWait'

/** Whether the loading state of a read shows: not for quick reads, and never only for a moment. */
export function useReadWait(waiting: boolean): boolean {
  const [visible, setVisible] = useState(false)
  const [follow] = useState(() => followReadWait(setVisible))
  useEffect(() => follow(waiting), [follow, waiting])
  return visible
}
