import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { startTasksFrom, type TaskStart } from './taskStart'

/** For the screen with the lists of tasks: while it shows, a new task lands in what it shows. */
export function useTaskStart({ list, fendleId }: TaskStart): void {
  const isFocused = useIsFocused()
  useEffect(
    () => (isFocused ? startTasksFrom({ list, fendleId }) : undefined),
    [isFocused, list, fendleId],
  )
}
