import { api } from '@fendles/app/base/api/api'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { confirmWhoSees } from '@fendles/app/base/frame/confirmWhoSees'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { syncFully } from '@fendles/app/base/library/syncFully'
import { useClient } from '@fendles/app/base/library/useClient'
import type { NoteId } from '@fendles/core/ids/recordId'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { RESTORE_NOTES_MAX } from '@fendles/core/wire/noteActions'
import type { RecentlyDeletedNote } from '@fendles/core/wire/recentlyDeleted'
import { count } from '@fendles/core/wording/count'
import { useState } from 'react'
import { noteActionFailure } from '../actions/noteActionFailure'
import { restoreDeletedNotes, sumOf } from './restoreDeletedNotes'

type TaskCounts = ReadonlyMap<NoteId, number>

export function useRestoring() {
  const client = useClient()
  const [restored, setRestored] = useState<ReadonlyMap<string, RecentlyDeletedNote>>(new Map())
  const [deletedTasks, setDeletedTasks] = useState<TaskCounts>(new Map())
  const [underWay, setUnderWay] = useState<readonly string[]>([])
  const [done, setDone] = useState(0)
  const [areTasksUnderWay, setTasksUnderWay] = useState(false)

  async function refresh() {
    const result = await syncFully(client)
    requireSameAccount(client)
    return result
  }

  async function restoreTasks(tasks: TaskCounts = deletedTasks): Promise<void> {
    const ids = [...tasks.keys()]
    setTasksUnderWay(true)
    const changed = await changeWithMessage({
      async change() {
        for (const batch of batchesOf(ids, RESTORE_NOTES_MAX)) {
          await api.restoreTasks(batch)
          requireSameAccount(client)
        }
        return ids
      },
      did: `Restored ${count(sumOf(tasks), 'task')}`,
      failed: noteActionFailure,
    })
    setTasksUnderWay(false)
    if (!changed) return
    setDeletedTasks((before) => new Map([...before].filter(([id]) => !tasks.has(id))))
    await refresh()
  }

  async function restore(notes: readonly RecentlyDeletedNote[]): Promise<string[]> {
    const ids = notes.map(({ id }) => id)
    setUnderWay(ids)
    setDone(0)
    const outcome = await restoreDeletedNotes(ids, {
      refresh,
      async restore(batch) {
        const answer = await confirmWhoSees({
          send: (told) => api.restoreNotes(batch, told),
          confirm: 'Restore',
        })
        requireSameAccount(client)
        setDone((before) => before + batch.length)
        return answer
      },
    })
    const restoredIds = new Set(outcome.restoredIds)
    const back = notes.filter(({ id }) => restoredIds.has(id))
    setRestored((before) => new Map([...before, ...back.map((note) => [note.id, note] as const)]))
    setDeletedTasks((before) => new Map([...before, ...outcome.deletedTasks]))
    setUnderWay([])
    const isComplete = back.length === notes.length
    const restoreTheirTasks = () => restoreTasks(outcome.deletedTasks)
    showMessage({
      kind: isComplete ? 'receipt' : 'failure',
      text: outcome.message,
      action:
        outcome.deletedTasks.size > 0 ? { label: RESTORE_TASKS, onPress: restoreTheirTasks } : null,
    })
    return outcome.restoredIds
  }

  return { restored, deletedTasks, underWay, done, areTasksUnderWay, restore, restoreTasks }
}

export const RESTORE_TASKS = 'Restore tasks'
