import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useV2Theme } from '../theme/useV2Theme'
import {
  GRABBER_BAND_HEIGHT,
  GRABBER_HEIGHT,
  GRABBER_TOP_OFFSET,
  GRABBER_WIDTH,
  SHEET_TOP_RADIUS,
} from './sheetChrome'
import { sheetPaint } from './sheetPaint'

type Props = { height: number; children: ReactNode; style?: StyleProp<ViewStyle>; testID?: string }

/** The surface of a sheet that draws its own grabber. */
export function SheetSurface({ height, children, style, testID }: Props) {
  const paint = sheetPaint(useV2Theme())
  return (
    <View
      testID={testID}
      style={[
        styles.surface,
        { height, backgroundColor: paint.surface, borderTopColor: paint.edge },
        style,
      ]}
    >
      <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.band}>
        <View style={[styles.grabber, { backgroundColor: paint.stone }]} />
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  surface: {
    alignSelf: 'stretch',
    overflow: 'hidden',
    borderTopWidth: 1,
    borderTopLeftRadius: SHEET_TOP_RADIUS,
    borderTopRightRadius: SHEET_TOP_RADIUS,
  },
  band: {
    // The hairline lies inside the band.
    height: GRABBER_BAND_HEIGHT - 1,
    paddingTop: GRABBER_TOP_OFFSET - 1,
    alignItems: 'center',
  },
  grabber: { width: GRABBER_WIDTH, height: GRABBER_HEIGHT, borderRadius: GRABBER_HEIGHT / 2 },
})
