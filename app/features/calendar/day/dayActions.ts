import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { createContext, useContext } from 'react'

/** Actions for the events and tasks of any day. */
export type DaysActions = {
  /** Returns null for events that can't be changed. */
  eventMenu(event: CalendarEvent): (() => HoldMenuAction[][]) | null
  taskMenu(task: TaskRow, dueOn: string): HoldMenuAction[][]
  tickOn(day: string, task: TaskRow, done: boolean): void
}

/** Actions on the page of one day. */
type DayActions = Omit<DaysActions, 'tickOn'> & {
  tick(task: TaskRow, done: boolean): void
  addEvent(hour: number): void
}

const DayActionsContext = createContext<DayActions | null>(null)

export const DayActionsProvider = DayActionsContext.Provider

export function useDayActions(): DayActions {
  const actions = useContext(DayActionsContext)
  if (actions === null) throw new Error('useDayActions needs a DayActionsProvider.')
  return actions
}
