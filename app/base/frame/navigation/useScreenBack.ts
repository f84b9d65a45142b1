import { useBack } from '@fendles/design/layers/useBack'
import { useIsFocused } from 'expo-router'

/** Ignores the Back button while another screen is in front. */
export function useScreenBack(isActive: boolean, onBack: () => unknown): void {
  const isInFront = useIsFocused()
  useBack(isActive && isInFront, onBack)
}
