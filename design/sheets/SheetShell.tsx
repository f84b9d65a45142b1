import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { ClearIcon } from '../glyphs/icons'
import { grid } from '../grid'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import { useV2Theme } from '../theme/useV2Theme'
import { V2Text } from '../type/V2Text'
import { SheetFooterButton } from './SheetFooterButton'
import { SheetHeaderAction } from './SheetHeaderAction'
import { SheetScrollRegion } from './SheetScrollRegion'
import {
  footerButtonState,
  SCROLL_BOTTOM_PAD,
  SHEET_HEADER_HEIGHT,
  SHEET_SAFE_BOTTOM,
  sheetLayout,
} from './sheetChrome'
import { sheetPaint } from './sheetPaint'

type Props = {
  title: string
  /** The exact height of the body. */
  contentHeight: number
  children: ReactNode
  headerAction?: { label: string; onPress(): void }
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
        {headerAction && <SheetHeaderAction {...headerAction} />}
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

function CloseButton({ onPress }: { onPress(): void }) {
  const { ink, stone } = sheetPaint(useV2Theme())
  return (
    <FeedbackPressable
      target="glyph"
      aria-label="Close"
      hitSlop={8}
      onPress={onPress}
      style={[styles.close, { backgroundColor: stone }]}
    >
      <ClearIcon color={ink} size={18} />
    </FeedbackPressable>
  )
}

function SheetFooter({ action }: { action: NonNullable<Props['footer']> }) {
  const { color } = useV2Theme()
  const { label, enabled } = footerButtonState(action.resultCount)
  return (
    <SheetFooterButton
      label={label}
      disabled={!enabled}
      onPress={action.onPress}
      paint={{ fill: color.accent, label: color.accentOn }}
      haptic="sheetCommit"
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
