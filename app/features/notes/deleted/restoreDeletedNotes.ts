import type { RefreshResult } from '@fendles/app/base/library/refreshClient'
import { whyNotSynced } from '@fendles/app/base/library/whyNotSynced'
import { RESTORE_NOTES_MAX, type RestoredNote } from '@fendles/core/wire/noteActions'
import { count } from '@fendles/core/wording/count'
import { noteActionFailure } from '../actions/noteActionFailure'

type RestoringDeps = {
  refresh(): Promise<RefreshResult>
  restore(ids: readonly string[]): Promise<{ results: RestoredNote[] }>
}

type RestoreResult = { restoredIds: string[]; message: string }

export async function restoreDeletedNotes(
  ids: readonly string[],
  { refresh, restore }: RestoringDeps,
): Promise<RestoreResult> {
  const { kind } = await refresh()
  if (kind !== 'updated') {
    const why = kind === 'offline' ? 'Restoring needs a connection.' : whyNotSynced(kind)
    return { restoredIds: [], message: `${why} Your deleted notes are still here.` }
  }
  const results: RestoredNote[] = []
  try {
    for (let start = 0; start < ids.length; start += RESTORE_NOTES_MAX) {
      const answer = await restore(ids.slice(start, start + RESTORE_NOTES_MAX))
      results.push(...answer.results)
    }
  } catch (error) {
    const restoredIds = restoredOf(results)
    if (restoredIds.length === 0) return { restoredIds, message: noteActionFailure(error) }
    // Doesn't show the message for `error`, which may say that nothing was changed.
    const restored = `${count(restoredIds.length, 'note')} restored.`
    const message = `${restored} Could not restore the remaining notes. Try again.`
    return { restoredIds, message }
  }
  const summary = restoreSummary(results)
  const isDownloaded = (await refresh()).kind === 'updated'
  const waiting = isDownloaded ? '' : ' Waiting for this phone to download restored notes.'
  return { restoredIds: restoredOf(results), message: summary + waiting }
}

function restoreSummary(results: readonly RestoredNote[]): string {
  const restored = restoredOf(results).length
  const failed = results.length - restored
  const failedWording = failed > 0 ? ` ${failed} could not be restored and remain selected.` : ''
  return `${count(restored, 'note')} restored.${failedWording}`
}

function restoredOf(results: readonly RestoredNote[]): string[] {
  return results
    .filter(({ status }) => status === 'restored' || status === 'already_restored')
    .map(({ id }) => id)
}
