import { openTasksTab } from '@fendles/app/base/frame/navigation/openTask'
import { useRead } from '@fendles/app/base/library/useRead'
import { TaskCardPart } from '@fendles/app/parts/tasks/TaskCardPart'
import { type TaskItem, taskItems } from '@fendles/app/parts/tasks/taskItems'
import {
  FIRST_TASKS,
  useChecklistsOf,
  useDoneToday,
  useDueTasks,
  useFirstDueTasks,
} from '@fendles/app/parts/tasks/taskReads'
import { useUnfolded } from '@fendles/app/parts/tasks/unfolded'
import { anyOpenTaskRead } from '@fendles/client/reads/tasks/taskReads'
import { tasksDoneToday } from '@fendles/core/tasks/lists/doneTasks'
import { buildTodayCard, type HomeTodayCard } from '@fendles/core/tasks/lists/homeToday'
import type { CardEntry } from '@fendles/core/tasks/lists/taskList'
import { Card } from '@fendles/design/cards/Card'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { Moment } from '../../base/dates/useMoment'
import { SectionHead } from './SectionHead'

export function TodayCard(props: Moment) {
  const card = useTodayCard(props)
  const unfolded = useUnfolded()
  if (card === null) return null
  return (
    <View style={styles.section}>
      <SectionHead title="Tasks" all="tasks" onSeeAll={openTasksTab} testID="see-all-tasks" />
      <Card padding={0} testID="today-card">
        <View style={styles.lines}>
          {todayItems(card, { unfolded, zone: props.zone }).map(
            (item) => item.kind !== 'head' && <TaskCardPart key={item.key} item={item} />,
          )}
        </View>
      </Card>
    </View>
  )
}

/** Null while the tasks are loading, or if no task is open and none was done today. */
function useTodayCard({ now, zone }: Moment): HomeTodayCard | null {
  const first = useFirstDueTasks(now, zone)
  // Reading all tasks takes longer if there are thousands.
  const all = useDueTasks(first.data.length < FIRST_TASKS ? null : { now, zone })
  const open = all.isFetched ? all : first
  const doneToday = useDoneToday(now, zone)
  const checklists = useChecklistsOf(open.data)
  const { data: anyOpen } = useRead(anyOpenTaskRead())
  const card = buildTodayCard({
    open: open.isFetched ? open.data : null,
    doneToday: doneToday.isFetched ? tasksDoneToday(doneToday.data, now, zone) : null,
    checklists: checklists.isFetched ? checklists.data : null,
    now,
    zone,
  })
  const hasTasks = anyOpen.length > 0 || (card !== null && card.done.length > 0)
  return hasTasks ? card : null
}

function todayItems(
  { entries, hidden, emptyLine, done, todayKey }: HomeTodayCard,
  { unfolded, zone }: { unfolded: ReadonlySet<string>; zone: string },
): TaskItem[] {
  const all: CardEntry[] = [...entries]
  if (hidden > 0) all.push({ kind: 'link', id: 'allTasks', label: `${hidden} more` })
  if (emptyLine !== null) all.push({ kind: 'words', headline: emptyLine })
  if (done.length > 0) {
    const fold = { id: 'doneOnHome', label: 'Done today', count: done.length, rows: done }
    all.push({ kind: 'fold', ...fold })
  }
  const card = { key: 'home', head: null, day: todayKey, entries: all }
  // The rows already contain their checklists.
  return taskItems({ cards: [card] }, { checklists: null, unfolded, todayKey, zone })
}

const styles = StyleSheet.create({
  section: { gap: layout.titleGap },
  lines: { paddingHorizontal: layout.cardPadding },
})
