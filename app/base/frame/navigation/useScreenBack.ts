import { useBack } from '@fendles/design/layers/useBack'
import { useIsFocused } from 'expo-router'

/** `useBack` for a part of a screen, which may still be there below the next one. */
export function useScreenBack(isActive: boolean, onBack: () => unknown): void {
  const isInFront = useIsFocused()
  useBack(isActive && isInFront, onBack)
}
