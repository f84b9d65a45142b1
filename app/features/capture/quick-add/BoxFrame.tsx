import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { keepTextFocus } from '@fendles/design/keyboard/keepTextFocus'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { useCountOpenSheet } from '@fendles/design/sheets/openSheetCount'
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

/** How far the box slides up while it fades in. */
const ENTER_DISTANCE = 24

/** A box above the keyboard, with the screen behind it dimmed. */
export function BoxFrame({ name, box, onClose, children }: Props) {
  const { presence, isLeaving } = box
  const { sheet } = useTheme()
  const { bottom } = useSafeAreaInsets()
  const { height } = useWindowDimensions()
  const titleId = useId()
  const reduced = useReducedMotion()
  // In browsers, the keyboard's height is always 0.
  const keyboard = useReanimatedKeyboardAnimation()
  const frameStyle = useAnimatedStyle(() => {
    const sunk = reduced ? 0 : ENTER_DISTANCE * (1 - presence.get())
    return { transform: [{ translateY: keyboard.height.get() + sunk }] }
  })
  const safeAreaStyle = useAnimatedStyle(() => ({ height: bottom * (1 - keyboard.progress.get()) }))
  useCountOpenSheet(!isLeaving)
  const goBack = () => {
    onClose()
    return true
  }
  return (
    <SheetModalContainer fade={presence} titleId={titleId} onBack={goBack} isLeaving={isLeaving}>
      <BoxDim onPress={onClose} />
      <Animated.View aria-hidden={isLeaving} {...keepTextFocus} style={[styles.dock, frameStyle]}>
        <View id={titleId} aria-label={name} />
        <View style={[styles.paper, sheet.shadow, { backgroundColor: sheet.backgroundColor }]}>
          {children}
          <Animated.View style={safeAreaStyle} />
          {/* Fills the area behind the keyboard, which can have rounded corners. */}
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
