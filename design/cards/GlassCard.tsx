// Nothing uses this yet.

import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useTheme } from '../theme/useTheme'
import { GLASS_EDGE, GLASS_FILL, GLASS_FILL_OPAQUE_DARK, GLASS_RADIUS } from './glass'

type Props = { children: ReactNode; style?: StyleProp<ViewStyle>; testID?: string }

/** A card for screens with a coloured background. Translucent in light mode. */
export function GlassCard({ children, style, testID }: Props) {
  const { mode, color } = useTheme()
  const paint = mode === 'dark' ? { ...styles.dark, borderColor: color.hairline } : styles.light
  return (
    <View testID={testID} style={[styles.card, paint, style]}>
      <View style={styles.content}>{children}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: {
    borderRadius: GLASS_RADIUS,
    borderWidth: 1,
    shadowColor: '#6443AB',
    shadowOffset: { width: 0, height: 4 },
    shadowOpacity: 0.1,
    shadowRadius: 14,
    elevation: 2,
  },
  light: { backgroundColor: GLASS_FILL, borderColor: GLASS_EDGE },
  dark: { backgroundColor: GLASS_FILL_OPAQUE_DARK },
  // Clipped to the inside of the border, so that no content covers it.
  content: { borderRadius: GLASS_RADIUS - 1, overflow: 'hidden' },
})
