import { useBack } from '@fendles/design/layers/useBack'
import { useIsFocused } from 'expo-router'

/** Like `useBack`, but only while this screen is in front. */
export function useScreenBack(isActive: boolean, onBack: () => unknown): void {
  const isInFront = useIsFocused()
  useBack(isActive && isInFront, onBack)
}
