import { useShowsDone } from '@fendles/app/parts/tasks/freshTicks'
import { OnFirstLine } from '@fendles/app/parts/tasks/OnFirstLine'
import { TaskBox } from '@fendles/app/parts/tasks/TaskBox'
import { useTickTask } from '@fendles/app/parts/tasks/taskActions'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { NameField } from './NameField'
import { useRenameTask } from './taskPageActions'
import type { PageTask } from './taskPageReads'

export function TaskTitle({ task, late }: { task: PageTask; late: boolean }) {
  const tick = useTickTask()
  const rename = useRenameTask()
  const done = useShowsDone(task)
  const taskName = task.parentName ?? task.text
  return (
    <View style={styles.row}>
      <OnFirstLine type="title">
        <TaskBox
          taskId={task.id}
          wording={task.text}
          done={done}
          late={late}
          onToggle={() => void tick({ task, done: !done, taskName, leaves: false })}
        />
      </OnFirstLine>
      <NameField
        taskId={task.id}
        name={task.text}
        label={task.origin === 'found' ? 'Task name, found in your note' : 'Task name'}
        type="title"
        done={done}
        onRename={(name) => rename(task.id, name)}
        testID="task-name"
      />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: space.s3, paddingTop: space.s2 },
})
