import { AppText } from '@fendles/design'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { FendleCreator } from './useNewFendle'

type Props = { name: string; fendle: FendleCreator }

export function CreateRow({ name, fendle: { isCreating, problem, create } }: Props) {
  const { accent, danger } = useTheme().color
  return (
    <View>
      <PlainPressable
        target="row"
        aria-label={`Create ${name}`}
        disabled={isCreating}
        onPress={() => void create(name)}
        style={styles.row}
      >
        <CapturePlusIcon color={accent} size={icon.mark} />
        <AppText type="subhead" color={accent} numberOfLines={2} style={styles.text}>
          {isCreating ? `Creating “${name}”…` : `Create “${name}”`}
        </AppText>
      </PlainPressable>
      {problem?.name === name && (
        <AppText type="footnote" color={danger} role="alert" style={styles.problem}>
          {problem.text}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingHorizontal: grid.margin,
  },
  text: { flexShrink: 1 },
  problem: { paddingHorizontal: grid.margin },
})
