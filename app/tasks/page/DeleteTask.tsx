import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import { useDeleteTask } from '../taskActions'

export function DeleteTask({ taskId, onDeleted }: { taskId: string; onDeleted(): void }) {
  const deleteTask = useDeleteTask()
  async function remove(): Promise<void> {
    if ((await deleteTask(taskId)) !== null) onDeleted()
  }
  return (
    <PlainPressable
      target="row"
      onPress={() => void remove()}
      testID="task-delete"
      style={styles.button}
    >
      <AppText type="control" color={useTheme().color.danger}>
        Delete task
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  button: { minHeight: layout.rowMin, alignItems: 'center', justifyContent: 'center' },
})
