import type { ThingId } from '@fendles/core/ids/recordId'
import { linesUnder } from '@fendles/core/tasks/checklists/checklistLines'
import { noteLineTitle } from '@fendles/core/tasks/lists/noteLineTitle'
import type { CardRow, ChecklistLine, ListRow } from '@fendles/core/tasks/lists/taskList'
import { AppText } from '@fendles/design'
import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { SelectableRow } from '@fendles/design/selection/SelectableRow'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, size, space } from '@fendles/design/tokens'
import { type ComponentType, Fragment, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { openTask } from '../../base/frame/navigation/openTask'
import { ChecklistFold } from './ChecklistFold'
import { AtLineEnd, TaskLine } from './TaskLine'
import { usePutOffSuggestion, useTickTask } from './taskActions'
import { useIsUnfolded } from './unfolded'
import { useTaskHoldActions } from './useTaskHoldActions'

type Props = {
  entry: CardRow
  /** The title with highlighted parts. */
  drawnTitle?: ReactNode
  last?: boolean
  end?: ReactNode
  /** Wraps the task's line and each line of its checklist. */
  Part?: ComponentType<{ children: ReactNode }>
  onOpen?(): void
}

/** A task in a list, with its checklist. */
export function TaskRow(props: Props) {
  const { entry, drawnTitle, last = false, end, Part = Fragment, onOpen } = props
  const { row } = entry
  const { task, title, checklist } = row
  const isUnfolded = useIsUnfolded(task.id)
  const tick = useTickTask()
  const holdActions = useTaskHoldActions()
  const lines = linesUnder(entry, isUnfolded)
  const hidesLines = checklist !== null && isUnfolded && lines.length < checklist.total
  const open = () => {
    onOpen?.()
    openTask(task)
  }
  return (
    <View>
      <Part>
        <SelectableRow id={task.id} kind="task" label={title} cardPadding={layout.cardPadding}>
          <HoldMenu label={title} actions={() => holdActions(task, row.dayKey)}>
            <TaskLine
              task={task}
              title={title}
              drawnTitle={drawnTitle}
              about={aboutTask(row)}
              right={row.right}
              last={last && lines.length === 0}
              onToggle={(done) =>
                void tick({ task, done, taskName: task.parentName ?? title, leaves: true })
              }
              onOpen={open}
            >
              {checklist && (
                <AtLineEnd>
                  <ChecklistFold taskId={task.id} title={title} checklist={checklist} />
                </AtLineEnd>
              )}
              {row.kind === 'suggestion' && (
                <AtLineEnd>
                  <NotNow taskId={task.id} title={title} />
                </AtLineEnd>
              )}
              {end && <AtLineEnd>{end}</AtLineEnd>}
            </TaskLine>
          </HoldMenu>
        </SelectableRow>
      </Part>
      {lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: recycled rows can reuse their lines.
        <Part key={index}>
          <SubtaskLine
            line={line}
            taskName={title}
            last={last && !hidesLines && index === lines.length - 1}
          />
        </Part>
      ))}
      {hidesLines && <ShowAllLines total={checklist.total} title={title} onPress={open} />}
    </View>
  )
}

type SubtaskProps = { line: ChecklistLine; taskName: string; last: boolean }

function SubtaskLine({ line, taskName, last }: SubtaskProps) {
  const { subtask, title, right, dayKey } = line
  const tick = useTickTask()
  const holdActions = useTaskHoldActions()
  return (
    <SelectableRow id={subtask.id} kind="task" label={title} cardPadding={layout.cardPadding}>
      <HoldMenu label={title} actions={() => holdActions(subtask, dayKey)}>
        <TaskLine
          isInChecklist
          task={subtask}
          title={title}
          right={right}
          last={last}
          onToggle={(done) => void tick({ task: subtask, done, taskName, leaves: false })}
          onOpen={() => openTask(subtask)}
        />
      </HoldMenu>
    </SelectableRow>
  )
}

/** For a subtask listed on its own, the task it belongs to. Otherwise the note that the task comes from. */
function aboutTask({ task, taskLine, underNote }: ListRow): string | null {
  if (taskLine) return `In ${taskLine.text}`
  return underNote ? null : noteLineTitle(task.text, task.noteTitle, task.typedTask)
}

/** The button for hiding a suggested task for a week. */
function NotNow({ taskId, title }: { taskId: ThingId; title: string }) {
  const putOff = usePutOffSuggestion()
  return (
    <PlainPressable
      target="chip"
      aria-label={`Not now, ${title}`}
      onPress={() => putOff(taskId)}
      style={styles.notNow}
    >
      <AppText type="subhead" color={useTheme().color.accent}>
        Not now
      </AppText>
    </PlainPressable>
  )
}

type ShowAllProps = { total: number; title: string; onPress(): void }

function ShowAllLines({ total, title, onPress }: ShowAllProps) {
  return (
    <PlainPressable
      target="row"
      role="link"
      aria-label={`Show all ${total} checklist items, ${title}`}
      onPress={onPress}
      style={styles.showAll}
    >
      <AppText type="subhead" color={useTheme().color.accent}>{`Show all ${total}`}</AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  notNow: { minHeight: layout.rowDense, justifyContent: 'center' },
  showAll: {
    minHeight: layout.rowDense,
    justifyContent: 'center',
    marginLeft: 2 * (size.check + space.s3),
  },
})
