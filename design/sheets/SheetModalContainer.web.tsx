import { type ReactNode, useEffect, useRef, useState } from 'react'
import { type HostInstance, Modal, StyleSheet } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'

type Props = { fade: SharedValue<number>; onBack(): boolean; children: ReactNode }

/** In a browser the layer also holds the focus, and Escape stands for the back button. */
export function SheetModalContainer({ fade, onBack, children }: Props) {
  const style = useAnimatedStyle(() => ({ opacity: fade.get() }))
  const layer = useRef<HostInstance>(null)
  useFocusReturn()

  const takeFocus = () => {
    const element = layer.current as unknown as HTMLElement | null
    if (!element?.contains(document.activeElement)) element?.focus()
  }
  return (
    <Modal transparent onRequestClose={() => void onBack()} onShow={takeFocus}>
      <Animated.View ref={layer} tabIndex={-1} style={[StyleSheet.absoluteFill, style]}>
        {children}
      </Animated.View>
    </Modal>
  )
}

/** Gives the focus back to what had it before, also when a field in the sheet took it at once. */
function useFocusReturn() {
  const [opener] = useState(() => document.activeElement)
  useEffect(
    () => () => {
      if (opener instanceof HTMLElement && opener.isConnected) opener.focus()
    },
    [opener],
  )
}
