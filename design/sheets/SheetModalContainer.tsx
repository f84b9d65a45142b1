import { type ReactNode, useEffect } from 'react'
import { BackHandler, StyleSheet } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { untouchable } from '../motion/untouchable'

export type SheetModalProps = {
  /** The opacity of the backdrop and the sheet together. */
  fade: SharedValue<number>
  /** The back button; returns false where the press belongs to the screen below. */
  onBack(): boolean
  /** The element that names the sheet. */
  titleId: string
  /** On its way out it takes no touches, and leaves the back button to the screens below. */
  isLeaving?: boolean
  children?: ReactNode
}

/** The layer over the whole screen in which a sheet lives. */
export function SheetModalContainer({
  fade,
  onBack,
  isLeaving = false,
  children,
}: SheetModalProps) {
  const style = useAnimatedStyle(() => ({ opacity: fade.get() }))
  useEffect(() => {
    if (isLeaving) return
    const backButton = BackHandler.addEventListener('hardwareBackPress', onBack)
    return () => backButton.remove()
  }, [onBack, isLeaving])
  return (
    <Animated.View
      pointerEvents="box-none"
      collapsable={false}
      accessibilityViewIsModal={!isLeaving}
      style={[StyleSheet.absoluteFill, style]}
      {...(isLeaving && untouchable)}
    >
      {children}
    </Animated.View>
  )
}
