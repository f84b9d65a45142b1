import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, size, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

type Props = { total: number; title: string; onPress(): void }

export function ShowAllLines({ total, title, onPress }: Props) {
  return (
    <PlainPressable
      target="row"
      role="link"
      aria-label={`Show all ${total} checklist items, ${title}`}
      onPress={onPress}
      style={styles.line}
    >
      <AppText type="subhead" color={useTheme().color.accent}>{`Show all ${total}`}</AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  line: {
    minHeight: layout.rowDense,
    justifyContent: 'center',
    marginLeft: 2 * (size.check + space.s3),
  },
})
