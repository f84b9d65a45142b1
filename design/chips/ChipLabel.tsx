import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { AppText } from '../type/AppText'
import { MAX_FONT_SIZE_MULTIPLIER } from '../type/typeScale'
import { chipLabelStyle } from './chipGeometry'

/** The text on a chip. Truncated if the chip has a maximum width. */
export function ChipLabel({ color, children }: { color: string; children: ReactNode }) {
  return (
    <AppText
      numberOfLines={1}
      maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
      style={[styles.label, { color }]}
    >
      {children}
    </AppText>
  )
}

const styles = StyleSheet.create({ label: { ...chipLabelStyle, flexShrink: 1 } })
