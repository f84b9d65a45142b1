import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { TickMark } from '@fendles/design/controls/TickMark'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

type Props = {
  taskId: ThingId | NoteId
  wording: string
  done: boolean
  overdue: boolean
  onToggle(): void
}

/** Looks like the checkboxes in notes. */
export function TaskBox({ taskId, wording, done, overdue, onToggle }: Props) {
  const { color } = useTheme()
  const colors = done
    ? { backgroundColor: color.accent, borderColor: color.accent }
    : { borderColor: overdue ? color.danger : color.tertiary }
  return (
    <PlainPressable
      {...useRowMenuPress()}
      target="still"
      role="checkbox"
      aria-checked={done}
      aria-label={`${done ? 'Reopen' : 'Mark done'}, ${wording}`}
      onPress={onToggle}
      testID={`task-box-${taskId}`}
      style={[styles.box, colors]}
    >
      <TickMark checked={done} subject={taskId} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  box: {
    width: size.check,
    height: size.check,
    borderRadius: 6,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
