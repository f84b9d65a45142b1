import type { RecentlyDeletedNote } from '@fendles/core/wire/recentlyDeleted'
import { useState } from 'react'
import { api } from '../../../base/api/api'
import { clearMessage } from '../../../base/frame/appMessage'
import { requireSameAccount } from '../../../base/library/phoneClient'
import { sentAndDownloaded } from '../../../base/library/sentAndDownloaded'
import { useClient } from '../../../base/library/useClient'
import { restoreDeletedNotes } from './restoreDeletedNotes'

/** Restores notes, one request of the person at a time, and remembers what came of it. */
export function useRestoring() {
  const client = useClient()
  const [restored, setRestored] = useState<ReadonlyMap<string, RecentlyDeletedNote>>(new Map())
  const [message, setMessage] = useState<string | null>(null)
  /** How many are being restored. */
  const [underWay, setUnderWay] = useState(0)

  /** Gives the ids of the notes that are back. */
  async function restore(notes: readonly RecentlyDeletedNote[]): Promise<string[]> {
    setUnderWay(notes.length)
    setMessage('Restoring notes…')
    const outcome = await restoreDeletedNotes(
      notes.map(({ id }) => id),
      {
        async refresh() {
          const result = await sentAndDownloaded(client)
          requireSameAccount(client)
          return result
        },
        async restore(some) {
          const answer = await api.restoreNotes(some)
          requireSameAccount(client)
          return answer
        },
      },
    )
    const back = notes.filter(({ id }) => outcome.restoredIds.includes(id))
    setRestored((before) => new Map([...before, ...back.map((note) => [note.id, note] as const)]))
    setMessage(outcome.message)
    setUnderWay(0)
    // It may still offer to undo the deletion of the same notes.
    if (back.length > 0) clearMessage()
    return outcome.restoredIds
  }

  return { restored, message, underWay, restore }
}
