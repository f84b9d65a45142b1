import { Pressable, StyleSheet } from 'react-native'
import { grid } from '../grid'
import { useV2Theme } from '../theme/useV2Theme'
import { radius } from '../tokens'
import { AppText } from '../type/AppText'
import { families, trackingPx } from '../type/typography'
import {
  CONSEQUENCE_PILL_BAND_TOP,
  CONSEQUENCE_PILL_GAP,
  CONSEQUENCE_PILL_HEIGHT,
} from './consequenceSheetGeometry'
import { type SheetPaint, sheetPaint } from './sheetPaint'

export type ConsequencePill = {
  label: string
  variant: 'primary' | 'secondary'
  onPress(): void
  testID?: string
}

export function ConsequenceActionPill({ pill, first }: { pill: ConsequencePill; first: boolean }) {
  const { background, borderColor, label } = consequencePillStyle(
    pill.variant,
    sheetPaint(useV2Theme()),
  )
  return (
    <Pressable
      role="button"
      testID={pill.testID}
      onPress={pill.onPress}
      style={[
        styles.pill,
        // The band's hairline takes the other point.
        { marginTop: first ? CONSEQUENCE_PILL_BAND_TOP - 1 : CONSEQUENCE_PILL_GAP },
        { backgroundColor: background },
        borderColor !== null && { borderWidth: 1, borderColor },
      ]}
    >
      <AppText numberOfLines={1} style={[styles.label, { color: label }]}>
        {pill.label}
      </AppText>
    </Pressable>
  )
}

function consequencePillStyle(variant: ConsequencePill['variant'], paint: SheetPaint) {
  if (variant === 'primary') return { background: paint.ink, borderColor: null, label: paint.onInk }
  return { background: paint.surface, borderColor: paint.edge, label: paint.ink }
}

const styles = StyleSheet.create({
  pill: {
    height: CONSEQUENCE_PILL_HEIGHT,
    marginHorizontal: grid.margin,
    borderRadius: radius.pill,
    alignItems: 'center',
    justifyContent: 'center',
  },
  label: { fontFamily: families.sansSemiBold, fontSize: 14, letterSpacing: trackingPx(14) },
})
