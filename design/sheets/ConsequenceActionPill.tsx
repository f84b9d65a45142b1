import { StyleSheet } from 'react-native'
import { PillButton } from '../controls/PillButton'
import { grid } from '../grid'
import { useV2Theme } from '../theme/useV2Theme'
import { CONSEQUENCE_PILL_BAND_TOP, CONSEQUENCE_PILL_GAP } from './consequenceSheetGeometry'
import { type SheetPaint, sheetPaint } from './sheetPaint'

export type ConsequencePill = {
  label: string
  variant: 'primary' | 'secondary'
  onPress(): void
  testID?: string
}

export function ConsequenceActionPill({ pill, first }: { pill: ConsequencePill; first: boolean }) {
  const { variant, ...button } = pill
  return (
    <PillButton
      {...button}
      paint={pillPaint(variant, sheetPaint(useV2Theme()))}
      style={first ? styles.first : styles.next}
    />
  )
}

function pillPaint(variant: ConsequencePill['variant'], paint: SheetPaint) {
  if (variant === 'primary') return { fill: paint.ink, label: paint.onInk }
  return { fill: paint.surface, label: paint.ink, edge: paint.edge }
}

const styles = StyleSheet.create({
  // The band's hairline takes the other point.
  first: { marginTop: CONSEQUENCE_PILL_BAND_TOP - 1, marginHorizontal: grid.margin },
  next: { marginTop: CONSEQUENCE_PILL_GAP, marginHorizontal: grid.margin },
})
