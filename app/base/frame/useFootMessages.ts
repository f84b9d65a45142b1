import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { enterFootScope } from './appMessage'

/** While this screen is in front, messages show at its foot: what one has just tapped stands above. */
export function useFootMessages(): void {
  const isFocused = useIsFocused()
  useEffect(() => (isFocused ? enterFootScope() : undefined), [isFocused])
}
