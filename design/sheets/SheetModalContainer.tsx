import { type ReactNode, useEffect } from 'react'
import { BackHandler, StyleSheet } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'

export type SheetModalProps = {
  /** The opacity of the backdrop and the sheet together. */
  fade: SharedValue<number>
  /** The back button; returns false where the press belongs to the screen below. */
  onBack(): boolean
  /** The element that names the sheet. */
  titleId: string
  children?: ReactNode
}

/** The layer over the whole screen in which a sheet lives. */
export function SheetModalContainer({ fade, onBack, children }: SheetModalProps) {
  const style = useAnimatedStyle(() => ({ opacity: fade.get() }))
  useEffect(() => {
    const backButton = BackHandler.addEventListener('hardwareBackPress', onBack)
    return () => backButton.remove()
  }, [onBack])
  return (
    <Animated.View
      pointerEvents="box-none"
      collapsable={false}
      accessibilityViewIsModal
      style={[StyleSheet.absoluteFill, style]}
    >
      {children}
    </Animated.View>
  )
}
