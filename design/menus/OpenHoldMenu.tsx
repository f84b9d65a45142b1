import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { Modal, Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, {
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { scheduleOnRN } from 'react-native-worklets'
import { useScreenInFront } from '../layers/screenInFront'
import { useBack } from '../layers/useBack'
import { duration, snappy } from '../motion/motion'
import { PlainPressable } from '../motion/PlainPressable'
import { untouchable } from '../motion/untouchable'
import { useReducedMotion } from '../motion/useReducedMotion'
import { useTheme } from '../theme/useTheme'
import { icon, layout, radius, space } from '../tokens'
import { AppText } from '../type/AppText'
import { arrowKeys } from './arrowKeys'
import type { HoldMenuAction, RowFrame } from './holdMenuActions'

type Props = {
  label: string
  frame: RowFrame
  actions: HoldMenuAction[][]
  hasSurface: boolean
  /** Called when the menu has faded out, or at once if another screen opens. `then` runs the chosen action. */
  onClose(then?: () => void): void
  /** The menu disappears when this prop is set, and the function is called afterwards. */
  onRemoved?(): void
  /** The held row, which stays visible over the dimmed screen. */
  children: ReactNode
}

const MENU_WIDTH = 280
/** Widens the held row's background on both sides, so that text doesn't touch its edges. */
const HELD_MARGIN = space.s3

export function OpenHoldMenu({
  label,
  frame,
  actions,
  hasSurface,
  onClose,
  onRemoved,
  children,
}: Props) {
  const { color, card, sheet } = useTheme()
  const reduced = useReducedMotion()
  const { height: windowHeight, width: windowWidth } = useWindowDimensions()
  const safeArea = useSafeAreaInsets()
  const [height, setHeight] = useState<number | null>(null)
  const visibility = useSharedValue(0)

  const room = { top: safeArea.top + space.s2, bottom: windowHeight - safeArea.bottom - space.s2 }
  // The row stays where it was, or moves up as far as the menu needs.
  const top = Math.max(room.top, Math.min(frame.top, room.bottom - (height ?? 0)))
  // Keeps a margin to the edges of the window, even if the row has none.
  const menuWidth = Math.min(MENU_WIDTH, windowWidth - 2 * layout.gutter)
  const menuLeft = Math.min(
    frame.left < HELD_MARGIN ? layout.gutter : frame.left - HELD_MARGIN,
    windowWidth - layout.gutter - menuWidth,
  )
  const isMeasured = height !== null
  useEffect(() => {
    if (isMeasured) visibility.set(reduced ? 1 : withSpring(1, snappy))
  }, [isMeasured, reduced, visibility])

  const fadeOut = (then?: () => void) => {
    const close = () => onClose(then)
    visibility.set(
      withTiming(0, { duration: duration.fadeOut }, () => {
        'worklet'
        scheduleOnRN(close)
      }),
    )
  }

  useBack(true, () => fadeOut())

  const isInFront = useScreenInFront()
  const closeAtOnce = useEffectEvent(() => onClose())
  useEffect(() => {
    if (!isInFront) closeAtOnce()
  }, [isInFront])

  const dimming = useAnimatedStyle(() => ({ opacity: visibility.get() }))
  const moving = useAnimatedStyle(() => ({
    transform: [{ translateY: (frame.top - top) * (1 - visibility.get()) }],
  }))
  const growing = useAnimatedStyle(() => ({
    opacity: visibility.get(),
    transform: [{ scale: 0.9 + 0.1 * visibility.get() }],
  }))
  return (
    <Modal
      visible={!onRemoved}
      onDismiss={onRemoved}
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={() => fadeOut()}
      aria-label={label}
      testID="hold-menu"
    >
      <Animated.View
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={[
          styles.column,
          { top, left: frame.left, width: frame.width, maxHeight: room.bottom - room.top },
          moving,
        ]}
      >
        <View
          {...untouchable}
          style={hasSurface ? styles.shrinking : [styles.held, { backgroundColor: card.opaque }]}
        >
          {children}
        </View>
        <Animated.View
          {...arrowKeys}
          style={[
            styles.menu,
            sheet.shadow,
            {
              backgroundColor: sheet.backgroundColor,
              borderColor: sheet.borderColor,
              borderWidth: sheet.borderWidth,
              width: menuWidth,
              marginLeft: menuLeft - frame.left,
            },
            growing,
          ]}
        >
          <ScrollView>
            {actions.map((group, index) => (
              <View
                key={group[0]?.label}
                style={index > 0 && { borderTopWidth: 1, borderColor: color.hairlineOnCard }}
              >
                {group.map((action) => (
                  <MenuLine
                    key={action.label}
                    {...action}
                    onPress={() => fadeOut(action.onPress)}
                  />
                ))}
              </View>
            ))}
          </ScrollView>
        </Animated.View>
      </Animated.View>
      {/* Comes after the menu, so that the keyboard focus starts at the first action. */}
      <Animated.View style={[styles.fill, { backgroundColor: color.scrim }, dimming]}>
        <Pressable
          role="button"
          aria-label="Close menu"
          onPress={() => fadeOut()}
          style={styles.fill}
        />
      </Animated.View>
    </Modal>
  )
}

function MenuLine(action: HoldMenuAction) {
  const { label, detail, spokenLabel, glyph: Glyph, destructive = false, onPress } = action
  const { ink, secondary, danger } = useTheme().color
  return (
    <PlainPressable target="row" aria-label={spokenLabel} onPress={onPress} style={styles.line}>
      <Glyph color={destructive ? danger : secondary} size={icon.row} />
      <AppText type="subhead" color={destructive ? danger : ink} style={styles.label}>
        {label}
      </AppText>
      {detail && (
        <AppText type="footnote" color={secondary}>
          {detail}
        </AppText>
      )}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  fill: { ...StyleSheet.absoluteFill },
  column: { position: 'absolute', zIndex: 1, gap: space.s2, pointerEvents: 'box-none' },
  shrinking: { flexShrink: 100, overflow: 'hidden' },
  held: {
    flexShrink: 100,
    overflow: 'hidden',
    marginHorizontal: -HELD_MARGIN,
    paddingHorizontal: HELD_MARGIN,
    borderRadius: radius.lg,
  },
  menu: {
    flexShrink: 1,
    borderRadius: radius.lg,
    transformOrigin: 'top left',
  },
  line: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: space.s4,
    paddingVertical: space.s2,
  },
  label: { flex: 1 },
})
