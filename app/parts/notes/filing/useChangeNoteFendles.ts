import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import type { MessageRequest } from '@fendles/app/base/frame/messageRules'
import { useClient } from '@fendles/app/base/library/useClient'
import { withdrawUndoOnceEmpty } from '@fendles/app/base/library/withdrawUndoOnceRestored'
import { unrefusedMoveRead } from '@fendles/client/reads/fendleMoves'
import { changeNoteFendles } from '@fendles/client/writes/notes/fileNotes'
import type { FendleChange } from '@fendles/client/writes/notes/setNoteFendles'
import { undoFendleMove } from '@fendles/client/writes/notes/undoFendleMove'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { haptic } from '@fendles/design/motion/haptics'
import { accessLine } from '../../fendles/accessLine'
import { fendleChangeWording } from '../../fendles/fendleChangeWording'
import { fendleNamer } from '../../fendles/fendleReads'
import { undoneWording } from './undoneWording'

/** Returns a function that replaces only the note's `shown` fendles with the chosen ones. */
export function useChangeNoteFendles(noteId: NoteId, shown: readonly FendleId[]) {
  const client = useClient()

  async function undo({ opId }: FendleChange): Promise<void> {
    try {
      say(undoneWording(await client.write(undoFendleMove, opId)))
    } catch (error) {
      appLog.error('filing.undo', { cause: String(error) })
      say({ kind: 'failure', text: failure({ verb: 'undo', object: 'that change' }) })
    }
  }

  return async (chosen: readonly FendleId[]): Promise<void> => {
    const added = chosen.filter((id) => !shown.includes(id))
    const removed = shown.filter((id) => !chosen.includes(id))
    if (added.length + removed.length === 0) return
    let change: FendleChange | null
    try {
      change = await client.write(changeNoteFendles, { noteId, added, removed })
    } catch (error) {
      appLog.error('filing.change', { cause: String(error) })
      say({ kind: 'failure', text: NOT_CHANGED })
      return
    }
    if (!change) return
    haptic('sheetCommit')
    const { before, after } = change
    const named = await fendleNamer(client.db)
    const namesOf = (ids: FendleId[]) => ids.map((id) => named(id).name)
    const filed = fendleChangeWording(
      namesOf(after.filter((id) => !before.includes(id))),
      namesOf(before.filter((id) => !after.includes(id))),
    )
    // A note can't be put back on a fendle the person can only read or no longer has.
    const canUndo = before.every((id) => after.includes(id) || named(id).takesNotes)
    const action = canUndo ? { label: ACTION.undo, onPress: () => undo(change) } : undefined
    say({ kind: 'receipt', text: (await accessLine(client, [change])) ?? filed, action })
    // If the server refuses the move, the message that says so must not be followed by "Elias can now see this note".
    if (action) withdrawUndoOnceEmpty(client, unrefusedMoveRead(change.opId))
  }
}

/** Shows a message at the bottom, where it doesn't cover the note's fendles. */
const say = (message: MessageRequest) => showMessage({ ...message, side: 'foot' })

const NOT_CHANGED = failure({
  verb: 'change',
  object: 'this note’s fendles',
  detail: 'still as they were',
})
