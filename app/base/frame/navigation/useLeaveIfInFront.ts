import { type Href, useNavigation } from 'expo-router'
import { leaveScreen } from './leaveScreen'

/**
 * Returns a function that leaves this screen once a request has been answered. It does nothing if the person has gone to
 * another page in the meantime, because it would close that page instead.
 */
export function useLeaveIfInFront(fallback: Href): () => void {
  const navigation = useNavigation()
  return () => {
    if (navigation.isFocused()) leaveScreen(fallback)
  }
}
