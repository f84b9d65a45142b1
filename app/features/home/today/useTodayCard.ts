import { useRead } from '@fendles/app/base/library/useRead'
import { useChecklistsOf, useDoneToday, useHomeDueTasks } from '@fendles/app/parts/tasks/taskReads'
import { anyOpenTaskRead } from '@fendles/client/reads/taskReads'
import { tasksDoneToday } from '@fendles/core/tasks/lists/doneTasks'
import { buildTodayCard, type HomeTodayCard } from '@fendles/core/tasks/lists/homeToday'
import type { HomeSectionProps } from '../HomeSectionProps'

/** Null while the tasks are loading, or if no task is open and none was done today. */
export function useTodayCard({ now, zone }: HomeSectionProps): HomeTodayCard | null {
  const open = useHomeDueTasks(now, zone)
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
