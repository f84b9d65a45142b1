import type { Glyph } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

type Props = { label: string; glyph: Glyph; onPress(): void }

/** An icon button below the text of a new note, such as "Add files". */
export function DockMark({ label, glyph: Drawing, onPress }: Props) {
  const { secondary } = useTheme().color
  return (
    <PlainPressable target="glyph" aria-label={label} onPress={onPress} style={styles.mark}>
      <Drawing color={secondary} size={icon.tool} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  mark: {
    width: size.control,
    height: size.control,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
