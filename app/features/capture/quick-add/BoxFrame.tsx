import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { SheetModalContainer } from '@fendles/design/sheets/SheetModalContainer'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { type ReactNode, useId } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { BoxDim } from './BoxDim'
import type { BoxPresence } from './useBoxPresence'

type Props = {
  /** For screen readers. */
  name: string
  box: BoxPresence
  onClose(): void
  children: ReactNode
}

/** How far below its place the box is while it comes and goes. */
const RISE = 24

/** A box on the keyboard, over the dimmed screen. */
export function BoxFrame({ name, box, onClose, children }: Props) {
  const { presence, isLeaving } = box
  const { sheet } = useTheme()
  const { bottom } = useSafeAreaInsets()
  const { height } = useWindowDimensions()
  const titleId = useId()
  const reduced = useReducedMotion()
  // In browsers the window itself ends where the keyboard begins.
  const keyboard = useReanimatedKeyboardAnimation()
  const frameStyle = useAnimatedStyle(() => {
    const sunk = reduced ? 0 : RISE * (1 - presence.get())
    return { transform: [{ translateY: keyboard.height.get() + sunk }] }
  })
  const seat = useAnimatedStyle(() => ({ height: bottom * (1 - keyboard.progress.get()) }))
  const goBack = () => {
    onClose()
    return true
  }
  return (
    <SheetModalContainer fade={presence} titleId={titleId} onBack={goBack} isLeaving={isLeaving}>
      <BoxDim onPress={onClose} />
      <Animated.View aria-hidden={isLeaving} style={[styles.dock, frameStyle]}>
        <View id={titleId} aria-label={name} />
        <View style={[styles.paper, sheet.shadow, { backgroundColor: sheet.backgroundColor }]}>
          {children}
          <Animated.View style={seat} />
          {/* Behind the keyboard, whose corners may be round. */}
          <View style={[styles.below, { height, backgroundColor: sheet.backgroundColor }]} />
        </View>
      </Animated.View>
    </SheetModalContainer>
  )
}

const styles = StyleSheet.create({
  dock: { position: 'absolute', left: 0, right: 0, bottom: 0, pointerEvents: 'box-none' },
  paper: {
    ...screenColumn,
    borderTopLeftRadius: radius.xl,
    borderTopRightRadius: radius.xl,
  },
  below: { position: 'absolute', top: '100%', left: 0, right: 0 },
})
