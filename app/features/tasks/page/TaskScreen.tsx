import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useNow } from '@fendles/app/base/dates/useNow'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { useFreshRead } from '@fendles/app/base/library/useRead'
import { DocumentScreen } from '@fendles/app/parts/documents/DocumentScreen'
import { useTitleEnd } from '@fendles/app/parts/documents/titleEnd'
import { useShowsDone } from '@fendles/app/parts/tasks/freshTicks'
import { OnFirstLine } from '@fendles/app/parts/tasks/OnFirstLine'
import { TaskBox } from '@fendles/app/parts/tasks/TaskBox'
import { useDeleteTask, useTickTask } from '@fendles/app/parts/tasks/taskActions'
import { thingPageRead } from '@fendles/client/reads/things/thingPage'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'
import { AppText, EmptyState, ListGroup } from '@fendles/design'
import { TasksKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { Redirect } from 'expo-router'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { TasksPlaceholder } from '../lists/TasksPlaceholder'
import { areLinesInNote, canBecomeNote } from './canBecomeNote'
import { FromSection } from './FromSection'
import { NameField } from './NameField'
import { SubtasksCard } from './SubtasksCard'
import { showsSourceNote } from './showsSourceNote'
import { TaskFendleRow } from './TaskFendleRow'
import { TaskMore } from './TaskMore'
import { useRenameTask } from './taskPageActions'
import { type PageTask, useSubtasks, useTask } from './taskPageReads'
import { dayRowWording } from './taskWording'
import { KeepOnPage, useKeptTask } from './useKeptTask'
import { WhenSection } from './WhenSection'

export function TaskScreen({ taskId }: { taskId: ThingId }) {
  const zone = useActiveTimezone()
  const now = useNow([], { midnightIn: zone })
  // Read the subtasks before the task. If they appeared later, they would push the page down while the person is
  // using it.
  const { data: lines } = useSubtasks(taskId, { todayKey: dayKeyInZone(now, zone), zone })
  const { data: task, isFetched, isError, refetch } = useTask(taskId)
  const takesLong = useReadWait(task === null && !isFetched && !isError)
  const shown = useKeptTask({ task, lines })
  if (shown.task) {
    return (
      <KeepOnPage value={shown.keepOnPage}>
        <TaskPage task={shown.task} lines={shown.lines} now={now} zone={zone} />
      </KeepOnPage>
    )
  }
  return (
    <TaskFrame>
      {takesLong && <TasksPlaceholder label="Loading this task" />}
      {isError && <CouldNotRead glyph={TasksKindIcon} object="that task" onRetry={refetch} />}
      {isFetched && <NoTask taskId={taskId} />}
    </TaskFrame>
  )
}

/** Says that the task is gone. Opens the product if the server refused to make it a task. */
function NoTask({ taskId }: { taskId: ThingId }) {
  const thing = useFreshRead(thingPageRead(taskId))
  if (thing === null) return null
  if (thing[0] && thing[0].kind !== 'task') return <Redirect href={`/thing/${taskId}`} />
  return <EmptyState announce glyph={TasksKindIcon} headline="This task is no longer here" />
}

type PageProps = { task: PageTask; lines: readonly ChecklistLine[]; now: number; zone: string }

function TaskPage({ task, lines, now, zone }: PageProps) {
  const isSubtask = task.parentTaskId !== null
  const hasFromSection = isSubtask || showsSourceNote(task)
  const isOverdue = dayRowWording(task, { now, zone }).tone === 'overdue'
  const more = <TaskMore task={task} canBecomeNote={canBecomeNote(lines)} />
  return (
    <TaskFrame name={task.text} controls={!isSubtask && !areLinesInNote(lines) && more}>
      <TaskTitle task={task} overdue={isOverdue} />
      {!isSubtask && <SubtasksCard task={task} lines={lines} />}
      <WhenSection task={task} now={now} />
      {!hasFromSection && task.fendleId && (
        <ListGroup>
          <TaskFendleRow fendleId={task.fendleId} />
        </ListGroup>
      )}
      {hasFromSection && <FromSection task={task} />}
      <DeleteTask taskId={task.id} />
    </TaskFrame>
  )
}

type FrameProps = { name?: string; controls?: ReactNode; children: ReactNode }

/** The name scrolls with the page. In the header, a long one would cover the page if text is large. */
function TaskFrame({ name = '', controls, children }: FrameProps) {
  return (
    <DocumentScreen testID="task-page" title={name} back={TASKS} controls={controls} hasMargins>
      {children}
    </DocumentScreen>
  )
}

const TASKS = '/tasks'

function TaskTitle({ task, overdue }: { task: PageTask; overdue: boolean }) {
  const tick = useTickTask()
  const rename = useRenameTask()
  const done = useShowsDone(task)
  const taskName = task.parentName ?? task.text
  return (
    <View onLayout={useTitleEnd()} style={styles.title}>
      <OnFirstLine type="title">
        <TaskBox
          taskId={task.id}
          wording={task.text}
          done={done}
          overdue={overdue}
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

function DeleteTask({ taskId }: { taskId: ThingId }) {
  const deleteTask = useDeleteTask()
  const remove = () => {
    // Leave first, so that “Undo” is shown on the previous page.
    leaveScreen(TASKS)
    return deleteTask(taskId)
  }
  return (
    <PlainPressable target="row" onPress={remove} testID="task-delete" style={styles.delete}>
      <AppText type="control" color={useTheme().color.danger}>
        Delete task
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  title: { flexDirection: 'row', gap: space.s3 },
  delete: { minHeight: layout.rowMin, alignItems: 'center', justifyContent: 'center' },
})
