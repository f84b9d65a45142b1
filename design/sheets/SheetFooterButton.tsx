import { StyleSheet, View } from 'react-native'
import { grid } from '../grid'
import { AnimatedPressable } from '../motion/AnimatedPressable'
import type { usePressedFeedback } from '../motion/usePressedFeedback'
import { useV2Theme } from '../theme/useV2Theme'
import { radius } from '../tokens'
import { AppText } from '../type/AppText'
import { families, trackingPx } from '../type/typography'
import { FOOTER_BUTTON_HEIGHT, FOOTER_BUTTON_TOP_OFFSET, SHEET_FOOTER_HEIGHT } from './sheetChrome'
import { sheetPaint } from './sheetPaint'

type Props = {
  label: string
  enabled: boolean
  onPress(): void
  /** How the enabled button looks. */
  paint: { fill: string; label: string }
  feedback?: ReturnType<typeof usePressedFeedback>
  testID?: string
}

/** The one button at a sheet's bottom, which also covers the room of the home indicator. */
export function SheetFooterButton({ label, enabled, onPress, paint, feedback, testID }: Props) {
  const { hairline, disabled, muted } = sheetPaint(useV2Theme())
  return (
    <View style={[styles.footer, { borderTopColor: hairline }]}>
      <AnimatedPressable
        {...feedback?.handlers}
        role="button"
        testID={testID}
        disabled={!enabled}
        onPress={onPress}
        style={[
          styles.button,
          { backgroundColor: enabled ? paint.fill : disabled },
          feedback?.animatedStyle,
        ]}
      >
        <AppText numberOfLines={1} style={[styles.label, { color: enabled ? paint.label : muted }]}>
          {label}
        </AppText>
      </AnimatedPressable>
    </View>
  )
}

const styles = StyleSheet.create({
  footer: { height: SHEET_FOOTER_HEIGHT, borderTopWidth: 1 },
  button: {
    height: FOOTER_BUTTON_HEIGHT,
    // The hairline takes the other point.
    marginTop: FOOTER_BUTTON_TOP_OFFSET - 1,
    marginHorizontal: grid.margin,
    borderRadius: radius.pill,
    alignItems: 'center',
    justifyContent: 'center',
  },
  label: { fontFamily: families.sansSemiBold, fontSize: 14, letterSpacing: trackingPx(14) },
})
