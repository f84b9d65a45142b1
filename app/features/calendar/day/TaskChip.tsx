import { minuteClockWording } from '@fendles/app/base/dates/whenWording'
import { openTask } from '@fendles/app/base/frame/navigation/openTask'
import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { DayTaskBox } from './DayTaskBox'
import { DayText } from './DayText'
import { useDayActions } from './dayActions'
import type { DayChip } from './dayPage'
import type { CounterScale } from './useStretch'

type Props = { chip: DayChip; height: number; counterScale: CounterScale }

/** A task that is due at a certain time. */
export function TaskChip({ chip, height, counterScale }: Props) {
  const { taskMenu } = useDayActions()
  const { color } = useTheme()
  const { task, dueOn } = chip
  const paint = { backgroundColor: color.card, borderColor: color.hairlineOnCard }
  return (
    <HoldMenu hasSurface label={task.text} actions={() => taskMenu(task, dueOn)}>
      <Animated.View style={[styles.chip, { height }, paint, counterScale]}>
        <DayTaskBox task={task} />
        <Name chip={chip} />
      </Animated.View>
    </HoldMenu>
  )
}

function Name({ chip: { task, minute } }: { chip: DayChip }) {
  const { ink } = useTheme().color
  return (
    <PlainPressable
      {...useRowMenuPress()}
      target="row"
      role="link"
      aria-label={`${task.text}, at ${minuteClockWording(minute)}`}
      onPress={() => openTask(task)}
      testID={`task-${task.id}`}
      style={styles.name}
    >
      <DayText kind="timedTask" color={ink}>
        {task.text}
      </DayText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: space.s1,
    borderWidth: 1,
    borderRadius: radius.sm,
    transformOrigin: 'top',
  },
  name: { flex: 1, height: '100%', justifyContent: 'center', paddingHorizontal: 6 },
})
