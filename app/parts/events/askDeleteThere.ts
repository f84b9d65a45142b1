import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  calendarConnectionsOf,
  calendarConnectionsRead,
} from '@fendles/client/reads/events/calendarConnections'
import type { DeleteChoice } from '@fendles/client/writes/events/calendarLinks'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'

const ANSWERS = [
  { label: 'Delete it there too', answer: 'delete_there' },
  { label: 'Keep it there', answer: 'keep_there' },
  { label: 'Cancel', answer: 'cancel' },
] as const

type Asked = Pick<CalendarEvent, 'from' | 'repeat'>

/**
 * What becomes of the event's copy in the phone's calendar. Asks where the person wants to be asked;
 * undefined leaves it to their setting.
 */
export async function askDeleteThere(
  { db }: Pick<LibraryClient, 'db'>,
  { from, repeat }: Asked,
): Promise<DeleteChoice | 'cancel' | undefined> {
  // A date of a series has no copy of its own, and a copy out of reach stays.
  if (repeat !== null || from === null || from.detached || from.readOnly) return
  const { sql, params } = calendarConnectionsRead()
  const connections = calendarConnectionsOf(await db.getAll(sql, params))
  const open = [...connections.values()].find(({ status }) => status !== 'disconnected')
  if (open?.settings.deleteThere !== 'ask') return

  const menu = {
    title: 'Delete it in Apple Calendar too?',
    options: ANSWERS.map(({ label }) => label),
    destructiveButtonIndex: 0,
    cancelButtonIndex: ANSWERS.length - 1,
  }
  return new Promise((resolve) => {
    showChoiceMenu(menu, (index = menu.cancelButtonIndex) =>
      resolve(ANSWERS[index]?.answer ?? 'cancel'),
    )
  })
}
