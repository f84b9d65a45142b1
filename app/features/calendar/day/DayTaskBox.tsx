import { useShowsDone } from '@fendles/app/parts/tasks/freshTicks'
import { TaskBox } from '@fendles/app/parts/tasks/TaskBox'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { size } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useDayActions } from './dayActions'
import { DAY_BOX_SCALE } from './dayColumns'

type Props = { task: TaskRow; overdue?: boolean }

export function DayTaskBox({ task, overdue = false }: Props) {
  const { tick } = useDayActions()
  const done = useShowsDone(task)
  return (
    <View style={styles.box}>
      <TaskBox
        taskId={task.id}
        wording={task.text}
        done={done}
        overdue={overdue && !done}
        onToggle={() => tick(task, !done)}
      />
    </View>
  )
}

/** The empty space on each side of the smaller checkbox. */
const SPARE = (size.check * (1 - DAY_BOX_SCALE)) / 2

const styles = StyleSheet.create({
  box: { margin: -SPARE, transform: [{ scale: DAY_BOX_SCALE }] },
})
