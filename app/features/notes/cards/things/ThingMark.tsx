import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { NoteThing } from './noteThings'
import { thingGlyph } from './thingGlyphs'

export function ThingMark({ thing }: { thing: NoteThing }) {
  const { secondary, stone } = useTheme().color
  const Drawing = thingGlyph(thing)
  return (
    <View style={[styles.disc, { backgroundColor: stone }]}>
      <Drawing color={secondary} size={icon.mark} />
    </View>
  )
}

const styles = StyleSheet.create({
  disc: {
    width: size.rowLead,
    height: size.rowLead,
    borderRadius: radius.pill,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
