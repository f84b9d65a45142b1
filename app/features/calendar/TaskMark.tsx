import { CheckIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { View } from 'react-native'
import { type DayTask, isDone } from './calendarDays'

/** A checkbox that only shows whether a task is done. Tasks can be ticked on the day's page. */
export function TaskMark({ task, size }: { task: DayTask; size: number }) {
  const { tertiary, danger } = useTheme().color
  if (isDone(task)) return <CheckIcon color={tertiary} size={size} />
  const box = { width: size, height: size, borderRadius: size * 0.3, borderWidth: size / 8 }
  return <View style={[box, { borderColor: task.isOverdue ? danger : tertiary }]} />
}
