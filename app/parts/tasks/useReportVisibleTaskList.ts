import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { setVisibleTaskList, type VisibleTaskList } from './visibleTaskList'

/** Call this on screens with lists of tasks, so that new tasks appear in the visible list. */
export function useReportVisibleTaskList({ list, fendleId }: VisibleTaskList): void {
  const isFocused = useIsFocused()
  useEffect(
    () => (isFocused ? setVisibleTaskList({ list, fendleId }) : undefined),
    [isFocused, list, fendleId],
  )
}
