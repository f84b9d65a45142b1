import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { type ReactNode, useRef, useSyncExternalStore } from 'react'
import { type HostInstance, StyleSheet } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { useBack } from '../layers/useBack'
import { useHeldFocus } from '../layers/useHeldFocus'
import { untouchable } from '../motion/untouchable'
import { useOpenSheet } from './openSheets'
import type { Aside } from './useStepAside'

/** What lies over all screens has none to wait for. */
const HERE = createWatchedValue(false)

type Props = {
  /** The opacity of the backdrop and the sheet together. */
  fade: SharedValue<number>
  /** Returns false where going back belongs to the screen below. */
  onBack(): boolean
  /** The element that names the sheet. */
  titleId: string
  /** On its way out it takes no touches, and going back belongs to the screens below. */
  isLeaving?: boolean
  aside?: Aside
  children?: ReactNode
}

/** The layer over the whole screen in which a sheet lives. */
export function SheetModalContainer(props: Props) {
  const { fade, onBack, titleId, isLeaving = false, aside = HERE, children } = props
  const isAside = useSyncExternalStore(aside.subscribe, aside.get)
  const isShut = isLeaving || isAside
  const layer = useRef<HostInstance>(null)
  const style = useAnimatedStyle(() => ({ opacity: isAside ? 0 : fade.get() }))
  useBack(!isShut, onBack)
  useHeldFocus(layer, !isShut)
  // Where nobody says so, this stays until the sheet has gone, which tells of itself.
  useOpenSheet(props.isLeaving === false)
  return (
    <Animated.View
      ref={layer}
      role="dialog"
      aria-modal={!isShut}
      aria-labelledby={titleId}
      tabIndex={-1}
      pointerEvents="box-none"
      collapsable={false}
      style={[StyleSheet.absoluteFill, style]}
      {...(isShut && untouchable)}
    >
      {children}
    </Animated.View>
  )
}
