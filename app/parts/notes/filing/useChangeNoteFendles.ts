import { useClient } from '@fendles/app/base/library/useClient'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { fileWithUndo } from './fileWithUndo'

/** Returns a function that replaces only the note's `shown` fendles with the chosen ones. */
export function useChangeNoteFendles(noteId: NoteId, shown: readonly FendleId[]) {
  const client = useClient()
  return async (chosen: readonly FendleId[]): Promise<void> => {
    const added = chosen.filter((id) => !shown.includes(id))
    const removed = shown.filter((id) => !chosen.includes(id))
    if (added.length + removed.length > 0) await fileWithUndo(client, { noteId, added, removed })
  }
}
