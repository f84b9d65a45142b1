import type { LibraryStatus } from '@fendles/client/library/statusStore'
import { numberWording } from '@fendles/core/wording/count'
import { deriveSyncStatus } from '../../base/library/syncStatus'

export type SyncRowMeta = {
  text: string
  /** Draws the text in the warning colour. */
  emphatic: boolean
}

export function syncRowMeta(library: LibraryStatus, notTaken: number): SyncRowMeta | null {
  const { trouble, unsent } = library
  if (notTaken > 0) return { text: `${numberWording(notTaken)} not taken`, emphatic: true }
  if (trouble?.kind === 'refused') return { text: 'Signed out', emphatic: true }
  if (unsent.sendable === 0) return null
  const verb = deriveSyncStatus(library).kind === 'syncing' ? 'syncing' : 'waiting'
  return { text: `${numberWording(unsent.sendable)} ${verb}`, emphatic: false }
}
