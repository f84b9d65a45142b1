import { spoken } from '@fendles/core/wording/spoken'
import { StyleSheet, View } from 'react-native'
import type { Glyph } from '../glyphs/icons'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { icon, layout, space } from '../tokens'
import { AppText } from '../type/AppText'
import { RowSeparator } from './RowSeparator'

type Props = {
  glyph: Glyph
  name: string
  /** Shown below the name, for example an address, a number of notes or the last message. */
  about: string | null
  onPress?(): void
  last?: boolean
}

export function NamedRow({ glyph: Drawing, name, about, onPress, last = false }: Props) {
  const { color } = useTheme()
  return (
    <PlainPressable
      target="row"
      role={onPress ? 'link' : 'none'}
      aria-label={spoken([name, about])}
      onPress={onPress}
      style={styles.row}
    >
      <Drawing color={color.secondary} size={icon.row} />
      <View style={styles.texts}>
        <AppText type="name" numberOfLines={2}>
          {name}
        </AppText>
        {about !== null && (
          <AppText type="footnote" color={color.secondary} numberOfLines={1}>
            {about}
          </AppText>
        )}
      </View>
      {!last && <RowSeparator color={color.hairline} left={0} right={0} />}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingVertical: space.s2,
  },
  texts: { flex: 1, gap: 2 },
})
