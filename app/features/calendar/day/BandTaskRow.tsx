import { openTask } from '@fendles/app/base/frame/navigation/openTask'
import { spoken } from '@fendles/core/wording/spoken'
import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { DayTaskBox } from './DayTaskBox'
import { DayText } from './DayText'
import { useDayActions } from './dayActions'
import { DAY_ROW_LEFT } from './dayColumns'
import type { BandRow } from './dayPage'

type Props = { row: Extract<BandRow, { kind: 'task' }> }

export function BandTaskRow({ row }: Props) {
  const { taskMenu } = useDayActions()
  const { task, dueOn, late } = row
  return (
    <HoldMenu label={task.text} actions={() => taskMenu(task, dueOn)}>
      <View style={styles.row}>
        <DayTaskBox task={task} overdue={late !== null} />
        <Name row={row} />
      </View>
    </HoldMenu>
  )
}

function Name({ row: { task, late } }: Props) {
  const { ink, tertiary, danger } = useTheme().color
  const about = task.parentName ? `In ${task.parentName}` : null
  return (
    <PlainPressable
      {...useRowMenuPress()}
      target="row"
      role="link"
      aria-label={spoken([task.text, about, late && `overdue ${late}`])}
      onPress={() => openTask(task)}
      testID={`task-${task.id}`}
      style={styles.name}
    >
      <View style={styles.text}>
        <DayText kind="task" color={ink} lines={2}>
          {task.text}
        </DayText>
        {about && (
          <DayText kind="aboutTask" color={tertiary}>
            {about}
          </DayText>
        )}
      </View>
      {late && (
        <DayText kind="aboutTask" color={danger}>
          {late}
        </DayText>
      )}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 36, flexDirection: 'row', alignItems: 'center', paddingLeft: DAY_ROW_LEFT },
  name: {
    flex: 1,
    minHeight: 36,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingLeft: space.s2,
    paddingRight: space.s3,
  },
  text: { flex: 1, paddingVertical: space.s1 },
})
