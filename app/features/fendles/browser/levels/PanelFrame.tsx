import { AppText } from '@fendles/design'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { icon, radius, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import type { PanelPaint } from './panelPaint'

type Props = {
  paint: PanelPaint
  top: ReactNode
  bottom?: ReactNode
  /** Rows that don't fit are hidden. */
  children: ReactNode
  style: StyleProp<ViewStyle>
  testID: string
}

/** The frame of a preview, in the colour of its fendle or kind. */
export function PanelFrame({ paint, top, bottom, children, style, testID }: Props) {
  return (
    <View testID={testID} style={[paint.surface, styles.panel, style]}>
      <View style={[styles.top, { borderColor: paint.line }]}>{top}</View>
      <View style={styles.middle}>{children}</View>
      {bottom && <View style={[styles.bottom, { borderColor: paint.line }]}>{bottom}</View>}
    </View>
  )
}

type PanelLinkProps = { wording: string; label: string; paint: PanelPaint; onPress(): void }

/** A link such as "12 notes" at the top or bottom of a preview. */
export function PanelLink({ wording, label, paint, onPress }: PanelLinkProps) {
  return (
    <PlainPressable
      target="row"
      aria-label={label}
      onPress={onPress}
      style={[styles.link, { outlineColor: paint.ink }]}
    >
      <AppText type="subhead" color={paint.ink} numberOfLines={1} style={styles.linkText}>
        {wording}
      </AppText>
      <CaretRightIcon color={paint.secondary} size={icon.caret} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  panel: { borderRadius: radius.xl, overflow: 'hidden' },
  top: { flexDirection: 'row', alignItems: 'center', borderBottomWidth: StyleSheet.hairlineWidth },
  // A row that doesn't fit wraps into a second column, which is hidden. That way no row is cut in half.
  middle: {
    flexGrow: 1,
    flexShrink: 1,
    flexWrap: 'wrap',
    overflow: 'hidden',
    paddingTop: space.s1,
  },
  bottom: { borderTopWidth: StyleSheet.hairlineWidth },
  link: {
    flex: 1,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s1,
    paddingLeft: space.s4,
    paddingRight: space.s3,
  },
  linkText: { flex: 1 },
})
