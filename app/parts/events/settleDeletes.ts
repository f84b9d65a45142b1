import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { requestStoreRead } from '@fendles/client/phone-calendar/requestStoreRead'
import { pendingDeletesRead, settleDeleteChoices } from '@fendles/client/writes/events/deleteEvent'
import { appLog } from '../../base/frame/appLog'
import { offersLeft } from '../../base/frame/appMessage'
import { followRead } from '../../base/library/followRead'

const LOOK_AGAIN_MS = 500

/**
 * Lets the phone delete the copies of deleted events, once their deletes can't be undone any more.
 * Those that waited when the app ended are settled at the next start.
 */
export function settleDeletes(client: Pick<LibraryClient, 'live' | 'write'>): () => void {
  const pending = followRead(client, pendingDeletesRead())
  let timer: ReturnType<typeof setTimeout> | undefined
  let isOpen = true
  const settle = async () => {
    // Who has the message read aloud, or rests on it, can undo for longer.
    if (offersLeft().length > 0) return wait(LOOK_AGAIN_MS)
    const { settled, waitMs } = await client.write(settleDeleteChoices)
    if (settled > 0) void requestStoreRead('edit')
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
