import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { createContext, useContext } from 'react'

/** What one can do with the things of any day. */
export type DaysActions = {
  eventMenu(event: CalendarEvent): HoldMenuAction[][]
  taskMenu(task: TaskRow, dueOn: string): HoldMenuAction[][]
  tickOn(day: string, task: TaskRow, done: boolean): void
}

/** The same for one day's page, which its rows and blocks ask for. */
type DayActions = Omit<DaysActions, 'tickOn'> & {
  tick(task: TaskRow, done: boolean): void
  /** Begins an event in an hour of the day. */
  addEvent(hour: number): void
}

const DayActionsContext = createContext<DayActions | null>(null)

export const DayActionsProvider = DayActionsContext.Provider

export function useDayActions(): DayActions {
  const actions = useContext(DayActionsContext)
  if (actions === null) throw new Error('A day stands inside a DayScreen.')
  return actions
}
