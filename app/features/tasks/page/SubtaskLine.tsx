import { openTask } from '@fendles/app/base/frame/navigation/openTask'
import { useShowsDone } from '@fendles/app/parts/tasks/freshTicks'
import { OnFirstLine } from '@fendles/app/parts/tasks/OnFirstLine'
import { TaskBox } from '@fendles/app/parts/tasks/TaskBox'
import { useTickTask } from '@fendles/app/parts/tasks/taskActions'
import { useTaskHoldActions } from '@fendles/app/parts/tasks/useTaskHoldActions'
import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'
import { AppText } from '@fendles/design'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, size, space } from '@fendles/design/tokens'
import { Keyboard, StyleSheet, View } from 'react-native'
import { NameField } from './NameField'
import { useRenameTask } from './taskPageActions'

type Props = { line: ChecklistLine; taskName: string }

export function SubtaskLine({ line, taskName }: Props) {
  const { subtask, title, dayKey } = line
  const holdActions = useTaskHoldActions('taskPage')
  function openMenu() {
    // The page keeps a deleted subtask as long as the caret is in its name.
    Keyboard.dismiss()
    return holdActions(subtask, dayKey)
  }
  return (
    <HoldMenu label={title} actions={openMenu}>
      <LineContent line={line} taskName={taskName} />
    </HoldMenu>
  )
}

function LineContent({ line: { subtask, title, right }, taskName }: Props) {
  const { color } = useTheme()
  const tick = useTickTask()
  const rename = useRenameTask()
  const done = useShowsDone(subtask)
  const isOverdue = right?.tone === 'overdue' && !done
  return (
    <View style={styles.line}>
      <OnFirstLine type="subhead" room={NAME_TOP}>
        <TaskBox
          taskId={subtask.id}
          wording={title}
          done={done}
          overdue={isOverdue}
          onToggle={() => void tick({ task: subtask, done: !done, taskName, leaves: false })}
        />
      </OnFirstLine>
      <View style={styles.name}>
        <NameField
          taskId={subtask.id}
          name={title}
          label={`Subtask, ${title}`}
          type="subhead"
          done={done}
          onRename={(name) => rename(subtask.id, name)}
        />
      </View>
      <PlainPressable
        {...useRowMenuPress()}
        target="glyph"
        role="link"
        aria-label={`Open ${title}`}
        onPress={() => openTask(subtask)}
        testID={`open-${subtask.id}`}
        style={styles.open}
      >
        {right && (
          <AppText type="footnote" tabular color={isOverdue ? color.danger : color.tertiary}>
            {right.text}
          </AppText>
        )}
        <CaretRightIcon color={color.tertiary} size={icon.mark} />
      </PlainPressable>
      <RowSeparator color={color.hairlineOnCard} left={NAME_LEFT} right={0} />
    </View>
  )
}

const NAME_LEFT = layout.gutter + size.check + space.s3
const NAME_TOP = 14

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: space.s3, paddingHorizontal: layout.gutter },
  name: { flex: 1, minHeight: layout.rowDense, flexDirection: 'row', paddingVertical: NAME_TOP },
  open: { flexDirection: 'row', alignItems: 'center', gap: space.s2, minHeight: layout.rowDense },
})
