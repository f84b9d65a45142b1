import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { AppText } from '../type/AppText'
import { MAX_FONT_SIZE_MULTIPLIER } from '../type/typeScale'
import { chipLabelStyle } from './chipGeometry'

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
