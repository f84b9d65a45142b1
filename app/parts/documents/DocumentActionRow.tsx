import { AppText } from '@fendles/design'
import type { Glyph } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { documentStyles } from './documentStyles'

type DocumentAction = {
  label: string
  onPress(): void
  glyph?: Glyph
  testID?: string
}

export function DocumentActionRow({ actions }: { actions: readonly DocumentAction[] }) {
  const { accent } = useTheme().color
  if (actions.length === 0) return null
  return (
    <View style={[documentStyles.margins, styles.row]}>
      {actions.map(({ label, onPress, glyph: Drawing, testID }) => (
        <PlainPressable
          key={label}
          target="chip"
          onPress={onPress}
          testID={testID}
          style={styles.action}
        >
          {Drawing && <Drawing color={accent} size={icon.mark} />}
          <AppText type="subhead" color={accent} numberOfLines={1}>
            {label}
          </AppText>
        </PlainPressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: space.s6,
    marginTop: space.s2,
  },
  action: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    minHeight: layout.rowDense,
  },
})
