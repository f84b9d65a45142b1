import { type NativeStackNavigationProp, useIsFocused, useNavigation } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { HostInstance } from 'react-native'
import { usePhoneEditorHost } from './PhoneEditorProvider'

/** Lays the editor page over the view that gets these properties, while its screen shows. */
export function useEditorRoom(sessionId: string) {
  const host = usePhoneEditorHost()
  const room = useRef<HostInstance>(null)
  const isFocused = useIsFocused()
  const isSliding = useIsSliding()
  const isStill = isFocused && !isSliding

  const place = useEffectEvent(() => {
    room.current?.measureInWindow((left, top, width, height) =>
      host.setPlace(sessionId, { left, top, width, height }),
    )
  })
  useEffect(() => {
    if (!isStill) return
    place()
    return () => host.setPlace(sessionId, null)
  }, [host, sessionId, isStill])
  return { ref: room, onLayout: () => isStill && place() }
}

/** The page can't slide with a screen, because it isn't in it. */
function useIsSliding(): boolean {
  const navigation = useNavigation<NativeStackNavigationProp<Record<string, object | undefined>>>()
  const [isSliding, setSliding] = useState(false)
  useEffect(() => {
    const stops = [
      navigation.addListener('transitionStart', () => setSliding(true)),
      navigation.addListener('transitionEnd', () => setSliding(false)),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [navigation])
  return isSliding
}
