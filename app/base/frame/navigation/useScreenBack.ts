import { useBack } from '@fendles/design/layers/useBack'
import { useIsFocused } from 'expo-router'

/** `useBack` for a part of a screen. Ignores the Back button while another screen is in front. */
export function useScreenBack(isActive: boolean, onBack: () => unknown): void {
  const isInFront = useIsFocused()
  useBack(isActive && isInFront, onBack)
}
