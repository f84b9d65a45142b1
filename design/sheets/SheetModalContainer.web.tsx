import { useEffect, useRef, useState } from 'react'
import { type HostInstance, StyleSheet } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { openLayer, wayBackToFocus } from './browserLayers'
import type { SheetModalProps } from './SheetModalContainer'

/** In a browser the layer is a dialog, and Escape stands for the back button. */
export function SheetModalContainer({ fade, onBack, titleId, children }: SheetModalProps) {
  const style = useAnimatedStyle(() => ({ opacity: fade.get() }))
  const layer = useRef<HostInstance>(null)
  // Read before a field in the sheet takes the focus.
  const [wayBack] = useState(wayBackToFocus)

  useEffect(() => {
    const element = layer.current as unknown as HTMLElement
    return openLayer({ element, onBack, wayBack })
  }, [onBack, wayBack])
  return (
    <Animated.View
      ref={layer}
      role="dialog"
      aria-modal
      aria-labelledby={titleId}
      tabIndex={-1}
      pointerEvents="box-none"
      style={[StyleSheet.absoluteFill, style]}
    >
      {children}
    </Animated.View>
  )
}
