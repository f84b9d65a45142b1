import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { cardSurface } from '../surfaces'
import { useTheme } from '../theme/useTheme'
import { radius } from '../tokens'

type Props = {
  children: ReactNode
  extra?: StyleProp<ViewStyle>
  testID?: string
}

export function ListGroup({ children, extra, testID }: Props) {
  const theme = useTheme()
  // The corner radius inside the border, so that rows are clipped to it.
  const inner = { borderRadius: radius.lg - theme.card.borderWidth }
  return (
    <View testID={testID} style={[styles.panel, cardSurface(theme), extra]}>
      <View style={[styles.rows, inner]}>{children}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  panel: { borderRadius: radius.lg },
  rows: { overflow: 'hidden' },
})
