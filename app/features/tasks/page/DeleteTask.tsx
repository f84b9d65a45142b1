import { useDeleteTask } from '@fendles/app/parts/tasks/taskActions'
import type { ThingId } from '@fendles/core/ids/recordId'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

/** `leave` closes the task's page before the task is deleted, so that “Undo” is shown on the previous page. */
export function DeleteTask({ taskId, leave }: { taskId: ThingId; leave(): void }) {
  const deleteTask = useDeleteTask()
  const remove = () => {
    leave()
    return deleteTask(taskId)
  }
  return (
    <PlainPressable target="row" onPress={remove} testID="task-delete" style={styles.button}>
      <AppText type="control" color={useTheme().color.danger}>
        Delete task
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  button: { minHeight: layout.rowMin, alignItems: 'center', justifyContent: 'center' },
})
