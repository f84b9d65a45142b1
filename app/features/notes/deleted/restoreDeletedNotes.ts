import type { RefreshResult } from '@fendles/app/base/library/refreshClient'
import { whyNotSynced } from '@fendles/app/base/library/whyNotSynced'
import type { NoteId } from '@fendles/core/ids/recordId'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { RESTORE_NOTES_MAX, type RestoredNote } from '@fendles/core/wire/noteActions'
import { count } from '@fendles/core/wording/count'
import { noteActionFailure } from '../actions/noteActionFailure'

type RestoringDeps = {
  refresh(): Promise<RefreshResult>
  restore(ids: readonly NoteId[]): Promise<{ results: RestoredNote[] }>
}

type RestoreResult = {
  restoredIds: NoteId[]
  /** How many tasks of each restored note are still deleted. Leaves out notes without such tasks. */
  deletedTasks: ReadonlyMap<NoteId, number>
  message: string
}

/** The person chooses later which tasks of the notes to restore. */
export async function restoreDeletedNotes(
  ids: readonly NoteId[],
  { refresh, restore }: RestoringDeps,
): Promise<RestoreResult> {
  const { kind } = await refresh()
  if (kind !== 'updated') {
    const why = kind === 'offline' ? 'Restoring needs a connection.' : whyNotSynced(kind)
    return { ...NOTHING_RESTORED, message: `${why} Your deleted notes are still here.` }
  }
  const results: RestoredNote[] = []
  try {
    for (const batch of batchesOf(ids, RESTORE_NOTES_MAX)) {
      results.push(...(await restore(batch)).results)
    }
  } catch (error) {
    const restoredIds = restoredOf(results)
    if (restoredIds.length === 0) {
      return { ...NOTHING_RESTORED, message: noteActionFailure(error) }
    }
    // Doesn't show the message for `error`, which may say that nothing was changed.
    const restored = `${count(restoredIds.length, 'note')} restored.`
    const message = `${restored} Could not restore the remaining notes. Try again.`
    return { restoredIds, deletedTasks: deletedTasksOf(results), message }
  }
  const deletedTasks = deletedTasksOf(results)
  const taskCount = sumOf(deletedTasks)
  const tasks = taskCount > 0 ? ` ${stillDeletedWording(taskCount)}` : ''
  const isDownloaded = (await refresh()).kind === 'updated'
  const waiting = isDownloaded ? '' : ' Waiting for this phone to download restored notes.'
  const message = restoreSummary(results) + tasks + waiting
  return { restoredIds: restoredOf(results), deletedTasks, message }
}

const NOTHING_RESTORED = { restoredIds: [], deletedTasks: new Map() }

export function stillDeletedWording(taskCount: number): string {
  return `${count(taskCount, 'task')} ${taskCount === 1 ? 'is' : 'are'} still deleted.`
}

export function sumOf(deletedTasks: RestoreResult['deletedTasks']): number {
  return [...deletedTasks.values()].reduce((sum, taskCount) => sum + taskCount, 0)
}

function deletedTasksOf(results: readonly RestoredNote[]): RestoreResult['deletedTasks'] {
  const withTasks = results.filter(({ deletedTasks }) => deletedTasks > 0)
  return new Map(withTasks.map(({ id, deletedTasks }) => [id, deletedTasks]))
}

function restoreSummary(results: readonly RestoredNote[]): string {
  const restored = restoredOf(results).length
  const failed = results.length - restored
  const failedWording = failed > 0 ? ` ${failed} could not be restored and remain selected.` : ''
  return `${count(restored, 'note')} restored.${failedWording}`
}

function restoredOf(results: readonly RestoredNote[]): NoteId[] {
  return results
    .filter(({ status }) => status === 'restored' || status === 'already_restored')
    .map(({ id }) => id)
}
