import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { requestCalendarRead } from '@fendles/client/phone-calendar/requestCalendarRead'
import {
  pendingCopyDeletesRead,
  settleDeleteChoices,
} from '@fendles/client/writes/events/deleteEvent'
import { appLog } from '../../base/frame/appLog'
import { availableOffers } from '../../base/frame/appMessage'
import { followRead } from '../../base/library/followRead'

const CHECK_AGAIN_MS = 500

/**
 * Deletes events from the phone's calendar once their deletion can no longer be undone. Deletions that were pending
 * when the app closed are handled at the next start.
 */
export function finishDeletingFromPhoneCalendar(
  client: Pick<LibraryClient, 'live' | 'write'>,
): () => void {
  const pending = followRead(client, pendingCopyDeletesRead())
  let timer: ReturnType<typeof setTimeout> | undefined
  let isOpen = true
  const settle = async () => {
    // Undo stays available for longer while a screen reader reads the message or the mouse is over it.
    if (availableOffers().length > 0) return wait(CHECK_AGAIN_MS)
    const { settled, waitMs } = await client.write(settleDeleteChoices)
    if (settled > 0) void requestCalendarRead('edit')
    if (waitMs !== null && isOpen) wait(waitMs)
  }
  const wait = (waitMs: number) => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      settle().catch((error) => appLog.warn('event.settle', { cause: String(error) }))
    }, waitMs)
  }
  const stop = pending.subscribe(() => {
    if (pending.rows().length > 0) wait(0)
  })
  return () => {
    isOpen = false
    stop()
    clearTimeout(timer)
  }
}
