import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { startTasksFrom, type TaskStart } from './taskStart'

/** Call this on screens with lists of tasks, so that new tasks appear in the visible list. */
export function useTaskStart({ list, fendleId }: TaskStart): void {
  const isFocused = useIsFocused()
  useEffect(
    () => (isFocused ? startTasksFrom({ list, fendleId }) : undefined),
    [isFocused, list, fendleId],
  )
}
