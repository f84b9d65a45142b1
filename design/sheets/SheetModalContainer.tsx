import { type ReactNode, useRef } from 'react'
import { type HostInstance, StyleSheet } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { useBack } from '../layers/useBack'
import { useHeldFocus } from '../layers/useHeldFocus'
import { untouchable } from '../motion/untouchable'
import { useOpenSheet } from './openSheets'

type Props = {
  /** The opacity of the backdrop and the sheet together. */
  fade: SharedValue<number>
  /** Returns false where going back belongs to the screen below. */
  onBack(): boolean
  /** The element that names the sheet. */
  titleId: string
  /** On its way out it takes no touches, and going back belongs to the screens below. */
  isLeaving?: boolean
  children?: ReactNode
}

/** The layer over the whole screen in which a sheet lives. */
export function SheetModalContainer(props: Props) {
  const { fade, onBack, titleId, isLeaving = false, children } = props
  const layer = useRef<HostInstance>(null)
  const style = useAnimatedStyle(() => ({ opacity: fade.get() }))
  useBack(!isLeaving, onBack)
  useHeldFocus(layer, !isLeaving)
  // Where nobody says so, this stays until the sheet has gone, which tells of itself.
  useOpenSheet(props.isLeaving === false)
  return (
    <Animated.View
      ref={layer}
      role="dialog"
      aria-modal={!isLeaving}
      aria-labelledby={titleId}
      tabIndex={-1}
      pointerEvents="box-none"
      collapsable={false}
      style={[StyleSheet.absoluteFill, style]}
      {...(isLeaving && untouchable)}
    >
      {children}
    </Animated.View>
  )
}
