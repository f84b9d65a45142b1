import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { ClearIcon } from '../glyphs/icons'
import { grid } from '../grid'
import { AnimatedPressable } from '../motion/AnimatedPressable'
import { usePressedFeedback } from '../motion/usePressedFeedback'
import { useV2Theme } from '../theme/useV2Theme'
import { AppText } from '../type/AppText'
import { families, trackingPx } from '../type/typography'
import { V2Text } from '../type/V2Text'
import { SheetFooterButton } from './SheetFooterButton'
import { SheetScrollRegion } from './SheetScrollRegion'
import {
  footerButtonState,
  SCROLL_BOTTOM_PAD,
  SHEET_HEADER_HEIGHT,
  SHEET_SAFE_BOTTOM,
  sheetLayout,
} from './sheetChrome'
import { sheetPaint } from './sheetPaint'

type Action = { label: string; onPress(): void }

type Props = {
  title: string
  /** The exact height of the body. */
  contentHeight: number
  children: ReactNode
  headerAction?: Action
  /** A button that says how many results there are to see. */
  footer?: { resultCount: number; onPress(): void } | null
  onClose?(): void
  style?: StyleProp<ViewStyle>
}

/** The frame inside most sheets: a title, a body and, where it's needed, a button. */
export function SheetShell(props: Props) {
  const { title, contentHeight, children, headerAction, footer, onClose, style } = props
  const { color } = useV2Theme()
  const layout = sheetLayout(contentHeight, !!footer)
  return (
    <View style={[{ height: layout.height }, style]}>
      <View style={styles.header}>
        <V2Text
          style="title"
          color={color.ink}
          role="heading"
          numberOfLines={1}
          extra={styles.title}
        >
          {title}
        </V2Text>
        {headerAction && <SheetHeaderAction action={headerAction} />}
        {onClose && <CloseButton onPress={onClose} />}
      </View>
      <SheetScrollRegion
        scrolls={layout.scrolls}
        style={styles.body}
        contentStyle={styles.bodyContent}
      >
        {children}
      </SheetScrollRegion>
      {footer ? <SheetFooter action={footer} /> : <View style={styles.safeBottom} />}
    </View>
  )
}

function SheetHeaderAction({ action }: { action: Action }) {
  const { color } = useV2Theme()
  const { handlers, animatedStyle } = usePressedFeedback({ target: 'glyph' })
  return (
    <AnimatedPressable
      {...handlers}
      role="button"
      onPress={action.onPress}
      style={[styles.headerAction, animatedStyle]}
    >
      <AppText style={[styles.headerActionLabel, { color: color.ink }]}>{action.label}</AppText>
    </AnimatedPressable>
  )
}

function CloseButton({ onPress }: { onPress(): void }) {
  const { ink, stone } = sheetPaint(useV2Theme())
  const { handlers, animatedStyle } = usePressedFeedback({ target: 'glyph' })
  return (
    <AnimatedPressable
      {...handlers}
      role="button"
      aria-label="Close"
      hitSlop={8}
      onPress={onPress}
      style={[styles.close, { backgroundColor: stone }, animatedStyle]}
    >
      <ClearIcon color={ink} size={18} />
    </AnimatedPressable>
  )
}

function SheetFooter({ action }: { action: NonNullable<Props['footer']> }) {
  const { color } = useV2Theme()
  const { label, enabled } = footerButtonState(action.resultCount)
  const feedback = usePressedFeedback({ target: 'chip', haptic: 'sheetCommit', enabled })
  return (
    <SheetFooterButton
      label={label}
      enabled={enabled}
      onPress={action.onPress}
      paint={{ fill: color.accent, label: color.accentOn }}
      feedback={feedback}
    />
  )
}

const styles = StyleSheet.create({
  header: {
    height: SHEET_HEADER_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    paddingHorizontal: grid.margin,
  },
  title: { flexShrink: 1 },
  headerAction: {
    minWidth: 44,
    height: SHEET_HEADER_HEIGHT,
    alignItems: 'flex-end',
    justifyContent: 'center',
    marginLeft: 'auto',
  },
  headerActionLabel: {
    fontFamily: families.sansSemiBold,
    fontSize: 12,
    letterSpacing: trackingPx(12),
  },
  close: {
    width: 32,
    height: 32,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
  },
  body: { flex: 1 },
  bodyContent: { paddingBottom: SCROLL_BOTTOM_PAD },
  safeBottom: { height: SHEET_SAFE_BOTTOM },
})
