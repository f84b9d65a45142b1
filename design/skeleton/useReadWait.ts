import { useEffect, useState } from 'react'
import { followReadWait } from './readWait'

/** Whether to show a loading state. Skips fast reads, and avoids flickering. */
export function useReadWait(waiting: boolean): boolean {
  const [visible, setVisible] = useState(false)
  const [follow] = useState(() => followReadWait(setVisible))
  useEffect(() => follow(waiting), [follow, waiting])
  return visible
}
