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

/**
 * Asks whether to delete events from the phone's calendar too. Returns undefined without asking if the person's
 * settings already decide this, or if there is no copy to delete.
 */
export async function askDeleteThere(
  { db }: Pick<LibraryClient, 'db'>,
  { from, repeat }: Pick<CalendarEvent, 'from' | 'repeat'>,
): Promise<DeleteChoice | 'cancel' | undefined> {
  // The app doesn't copy repeating events to the phone, and read-only copies can't be deleted.
  if (repeat !== null || from === null || from.detached || from.readOnly) return
  const { sql, params } = calendarConnectionsRead()
  const connections = calendarConnectionsOf(await db.getAll(sql, params))
  const connected = [...connections.values()].find(({ status }) => status !== 'disconnected')
  if (connected?.settings.deleteThere !== 'ask') return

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
