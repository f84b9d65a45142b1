import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { enterFootScope } from './appMessage'

/** Shows messages at the bottom while this screen is in front, because the person is using the controls at the top. */
export function useFootMessages(): void {
  const isFocused = useIsFocused()
  useEffect(() => (isFocused ? enterFootScope() : undefined), [isFocused])
}
