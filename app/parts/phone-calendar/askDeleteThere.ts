import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { calendarLinksOf, type DeleteChoice } from '@fendles/client/writes/events/calendarLinks'
import type { ThingId } from '@fendles/core/ids/recordId'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'

/**
 * Asks whether to delete events from the phone's calendar too. Returns undefined without asking if the person's
 * settings already decide this, or if there is no copy to delete.
 */
export async function askDeleteThere(
  { db }: Pick<LibraryClient, 'db'>,
  eventIds: readonly ThingId[],
): Promise<DeleteChoice | 'cancel' | undefined> {
  const links = await calendarLinksOf(db, eventIds)
  const mustAsk = links.some(
    ({ deleteThere, isDetached, isReadOnly }) =>
      deleteThere === 'ask' && !isDetached && !isReadOnly,
  )
  if (!mustAsk) return

  const copies = eventIds.length === 1 ? 'it' : 'them'
  const answers = [
    { label: `Delete ${copies} there too`, answer: 'delete_there' },
    { label: `Keep ${copies} there`, answer: 'keep_there' },
    { label: 'Cancel', answer: 'cancel' },
  ] as const
  const menu = {
    title: `Delete ${copies} in Apple Calendar too?`,
    options: answers.map(({ label }) => label),
    destructiveButtonIndex: 0,
    cancelButtonIndex: answers.length - 1,
  }
  return new Promise((resolve) => {
    showChoiceMenu(menu, (index = menu.cancelButtonIndex) =>
      resolve(answers[index]?.answer ?? 'cancel'),
    )
  })
}
