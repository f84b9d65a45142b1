import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { enterFootScope } from './appMessage'

/** Shows messages at the bottom while this screen is in front, so that they don't cover what the person just tapped. */
export function useFootMessages(): void {
  const isFocused = useIsFocused()
  useEffect(() => (isFocused ? enterFootScope() : undefined), [isFocused])
}
