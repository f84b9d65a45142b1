import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useNow } from '@fendles/app/base/dates/useNow'
import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import { useFreshRead } from '@fendles/app/base/library/useRead'
import { thingPageRead } from '@fendles/client/reads/thingPage'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'
import { EmptyState, ListGroup } from '@fendles/design'
import { TasksKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { Redirect } from 'expo-router'
import type { ReactNode } from 'react'
import { TasksPlaceholder } from '../lists/TasksPlaceholder'
import { areLinesInNote, canBecomeNote } from './canBecomeNote'
import { DeleteTask } from './DeleteTask'
import { FromSection } from './FromSection'
import { SubtasksCard } from './SubtasksCard'
import { showsSourceNote } from './showsSourceNote'
import { TaskFendleRow } from './TaskFendleRow'
import { TaskMore } from './TaskMore'
import { TaskTitle } from './TaskTitle'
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
  const isLate = dayRowWording(task, { now, zone }).tone === 'late'
  const title = <TaskTitle task={task} late={isLate} />
  const more = <TaskMore task={task} canBecomeNote={canBecomeNote(lines)} />
  return (
    <TaskFrame
      name={task.text}
      title={title}
      controls={!isSubtask && !areLinesInNote(lines) && more}
    >
      {!isSubtask && <SubtasksCard task={task} lines={lines} />}
      <WhenSection task={task} now={now} />
      {!hasFromSection && task.fendleId && (
        <ListGroup>
          <TaskFendleRow fendleId={task.fendleId} />
        </ListGroup>
      )}
      {hasFromSection && <FromSection task={task} />}
      <DeleteTask taskId={task.id} leave={() => leaveScreen(TASKS)} />
    </TaskFrame>
  )
}

type FrameProps = { name?: string; title?: ReactNode; controls?: ReactNode; children: ReactNode }

function TaskFrame({ name = '', title, controls, children }: FrameProps) {
  return (
    <ScreenFrame testID="task-page" name={name} title={title} back={TASKS} controls={controls}>
      <FrameScroll>{children}</FrameScroll>
    </ScreenFrame>
  )
}

const TASKS = '/tasks'
