import { useNavigation } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'

/** Calls `onCovered` when another page opens on top of this one, or the person goes to another tab. */
export function useOnCovered(onCovered: () => void): void {
  const navigation = useNavigation()
  const tell = useEffectEvent(onCovered)
  useEffect(() => navigation.addListener('blur', () => tell()), [navigation])
}
