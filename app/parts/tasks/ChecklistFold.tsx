import type { ThingId } from '@fendles/core/ids/recordId'
import type { ChecklistFold as Checklist } from '@fendles/core/tasks/lists/taskList'
import { AppText } from '@fendles/design'
import { CaretDownIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { toggleUnfolded, useIsUnfolded } from './unfolded'

type Props = { taskId: ThingId; title: string; checklist: Checklist }

export function ChecklistFold({ taskId, title, checklist: { open, total } }: Props) {
  const { tertiary } = useTheme().color
  const isUnfolded = useIsUnfolded(taskId)
  const done = total - open
  return (
    <PlainPressable
      target="chip"
      aria-label={`Checklist of ${title}, ${done} of ${total} done`}
      aria-expanded={isUnfolded}
      onPress={() => toggleUnfolded(taskId)}
      testID={`checklist-${taskId}`}
      style={styles.fold}
    >
      <AppText type="footnote" tabular color={tertiary}>{`${done}/${total}`}</AppText>
      <View style={isUnfolded && styles.unfolded}>
        <CaretDownIcon color={tertiary} size={icon.caret} />
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  fold: {
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s1,
  },
  unfolded: { transform: [{ rotate: '180deg' }] },
})
