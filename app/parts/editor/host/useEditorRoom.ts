import { type NativeStackNavigationProp, useIsFocused, useNavigation } from 'expo-router'
import { useContext, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { type HostInstance, useWindowDimensions } from 'react-native'
import { MovingSurfaceContext } from './movingSurface'
import { usePhoneEditorHost } from './PhoneEditorProvider'

/** Shows the editor page over an empty view, which must get the returned `props`. */
export function useEditorRoom(sessionId: string) {
  const host = usePhoneEditorHost()
  const surface = useContext(MovingSurfaceContext)
  const [height, setHeight] = useState(0)
  const room = useRef<HostInstance>(null)
  const isFocused = useIsFocused()
  const isSliding = useIsSliding()
  const isStill = isFocused && !isSliding

  const measure = useEffectEvent(() => {
    const view = room.current
    if (!view) return
    const setArea = (left: number, top: number, width: number, height: number) => {
      // The view may have been removed while it was being measured.
      if (!room.current) return
      host.setRoom(sessionId, { view, area: { left, top, width, height }, surface })
      setHeight(height)
    }
    const moving = surface?.view.current
    if (moving) view.measureLayout(moving, setArea)
    else view.measureInWindow(setArea)
  })
  // A layout effect, because in browsers the editor page is inside the view. It must leave before the view is removed.
  useLayoutEffect(() => {
    if (isStill) measure()
    return () => host.setRoom(sessionId, null)
  }, [host, sessionId, isStill])
  const { width: windowWidth } = useWindowDimensions()
  // biome-ignore lint/correctness/useExhaustiveDependencies: when the window's width changes, the view can move without a layout event
  useEffect(() => {
    if (isStill) measure()
  }, [windowWidth])
  const visibleHeight = surface?.visibleHeight ?? height
  return {
    props: { ref: room, onLayout: () => isStill && measure() },
    /** How many points at the bottom of the view are always covered, such as by a note's cards. */
    covered: Math.max(0, height - visibleHeight),
  }
}

/** Whether the screen is sliding in or out. On phones, the editor page isn't inside the screen, so it doesn't slide. */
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
