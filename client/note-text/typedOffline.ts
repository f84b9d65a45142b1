import { isoNow } from '@fendles/core/dates/rowTime'
import type { StoredUpdate } from '../writes/note-document/storedDocument'

/** Text that is still unsent after this time counts as typed offline. */
const MIN_OFFLINE_MS = 10_000

/** If true, the person may not have seen what others have changed. */
export function wasTypedOffline({ writtenAt }: StoredUpdate): boolean {
  return writtenAt < isoNow(new Date(Date.now() - MIN_OFFLINE_MS))
}

/** When the last of the updates was written. Undefined if the person may still be typing. */
export function typedOfflineAt(updates: readonly StoredUpdate[]): string | undefined {
  const last = updates.at(-1)
  return last && wasTypedOffline(last) ? last.writtenAt : undefined
}
