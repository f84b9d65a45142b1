import type { Glyph } from '@fendles/design/glyphs/icons'
import { onPigment, type PigmentName, pigments } from '@fendles/design/pigments'
import { radius, size } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = { glyph: Glyph; pigment: PigmentName }

export function SettingsGlyph({ glyph: Drawing, pigment }: Props) {
  return (
    <View style={[styles.plate, { backgroundColor: pigments[pigment].fill }]}>
      <Drawing color={onPigment.glyph} size={18} />
    </View>
  )
}

const styles = StyleSheet.create({
  plate: {
    width: size.rowLead,
    height: size.rowLead,
    borderRadius: radius.sm,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
