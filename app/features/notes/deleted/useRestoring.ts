import { api } from '@fendles/app/base/api/api'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { confirmWhoSees } from '@fendles/app/base/frame/confirmWhoSees'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { syncFully } from '@fendles/app/base/library/syncFully'
import { useClient } from '@fendles/app/base/library/useClient'
import type { RecentlyDeletedNote } from '@fendles/core/wire/recentlyDeleted'
import { useState } from 'react'
import { restoreDeletedNotes } from './restoreDeletedNotes'

export function useRestoring() {
  const client = useClient()
  const [restored, setRestored] = useState<ReadonlyMap<string, RecentlyDeletedNote>>(new Map())
  const [underWay, setUnderWay] = useState<readonly string[]>([])

  async function restore(notes: readonly RecentlyDeletedNote[]): Promise<string[]> {
    setUnderWay(notes.map(({ id }) => id))
    const outcome = await restoreDeletedNotes(
      notes.map(({ id }) => id),
      {
        async refresh() {
          const result = await syncFully(client)
          requireSameAccount(client)
          return result
        },
        async restore(ids) {
          const answer = await confirmWhoSees({
            send: (told) => api.restoreNotes(ids, told),
            confirm: 'Restore',
          })
          requireSameAccount(client)
          return answer
        },
      },
    )
    const back = notes.filter(({ id }) => outcome.restoredIds.includes(id))
    setRestored((before) => new Map([...before, ...back.map((note) => [note.id, note] as const)]))
    setUnderWay([])
    const isComplete = back.length === notes.length
    showMessage({ kind: isComplete ? 'receipt' : 'failure', text: outcome.message })
    return outcome.restoredIds
  }

  return { restored, underWay, restore }
}
