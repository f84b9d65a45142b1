import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewProps } from 'react-native'

export function DayCard({ children, ...props }: ViewProps & { children: ReactNode }) {
  const theme = useTheme()
  // Rows are clipped to the inner radius of the card's border.
  const inner = { borderRadius: radius.md - theme.card.borderWidth }
  return (
    <View {...props} style={[styles.card, cardSurface(theme)]}>
      <View style={[styles.rows, inner]}>{children}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { borderRadius: radius.md },
  rows: { overflow: 'hidden' },
})
