import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { setVisibleTaskList, type VisibleTaskList } from './visibleTaskList'

/** While this screen is in front, new tasks are added to its list by default. */
export function useReportVisibleTaskList({ list, fendleId }: VisibleTaskList): void {
  const isFocused = useIsFocused()
  useEffect(
    () => (isFocused ? setVisibleTaskList({ list, fendleId }) : undefined),
    [isFocused, list, fendleId],
  )
}
