import { useEffect, useRef, useState } from 'react'
import { type HostInstance, StyleSheet } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { untouchable } from '../motion/untouchable'
import { openLayer, wayBackToFocus } from './browserLayers'
import type { SheetModalProps } from './SheetModalContainer'

/** In a browser the layer is a dialog, and Escape stands for the back button. */
export function SheetModalContainer({
  fade,
  onBack,
  titleId,
  isLeaving = false,
  children,
}: SheetModalProps) {
  const style = useAnimatedStyle(() => ({ opacity: fade.get() }))
  const layer = useRef<HostInstance>(null)
  // Read before a field in the sheet takes the focus.
  const [wayBack] = useState(wayBackToFocus)

  useEffect(() => {
    if (isLeaving) return
    const element = layer.current as unknown as HTMLElement
    return openLayer({ element, onBack, wayBack })
  }, [onBack, wayBack, isLeaving])
  return (
    <Animated.View
      ref={layer}
      role="dialog"
      aria-modal={!isLeaving}
      aria-labelledby={titleId}
      tabIndex={-1}
      pointerEvents="box-none"
      style={[StyleSheet.absoluteFill, style]}
      {...(isLeaving && untouchable)}
    >
      {children}
    </Animated.View>
  )
}
