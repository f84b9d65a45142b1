import { GlyphDisc } from '@fendles/design/controls/GlyphDisc'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'

export function StopGlyph() {
  const { ink, ground } = useTheme().color
  return (
    <GlyphDisc color={ink}>
      <View style={[styles.square, { backgroundColor: ground }]} />
    </GlyphDisc>
  )
}

const styles = StyleSheet.create({ square: { width: 12, height: 12, borderRadius: 3 } })
