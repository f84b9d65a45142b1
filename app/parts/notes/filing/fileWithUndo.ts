import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import type { MessageRequest } from '@fendles/app/base/frame/messageRules'
import { withdrawUndoOnceEmpty } from '@fendles/app/base/library/withdrawUndoOnceRestored'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { unrefusedMoveRead } from '@fendles/client/reads/fendles/fendleMoves'
import { noteOnFendlesRead } from '@fendles/client/reads/fendles/filings'
import { changeNoteFendles } from '@fendles/client/writes/notes/fileNotes'
import type { FendleChange } from '@fendles/client/writes/notes/setNoteFendles'
import { type FendleMoveUndo, undoFendleMove } from '@fendles/client/writes/notes/undoFendleMove'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { haptic } from '@fendles/design/motion/haptics'
import { accessLine } from '../../fendles/accessLine'
import { fendleChangeWording } from '../../fendles/fendleChangeWording'
import { fendleNamer } from '../../fendles/fendleReads'

type Filing = { noteId: NoteId; added: readonly FendleId[]; removed: readonly FendleId[] }

/** Changes a note's fendles, and shows a message with who can see the note now and an undo button. */
export async function fileWithUndo(client: LibraryClient, filing: Filing): Promise<void> {
  let change: FendleChange | null
  try {
    change = await client.write(changeNoteFendles, filing)
  } catch (error) {
    appLog.error('filing.change', { cause: String(error) })
    say({ kind: 'failure', text: NOT_CHANGED })
    return
  }
  if (!change) return
  const { before, after, opId } = change
  haptic('sheetCommit')
  const named = await fendleNamer(client.db)
  const namesOf = (ids: FendleId[]) => ids.map((id) => named(id).name)
  const filed = fendleChangeWording(
    namesOf(after.filter((id) => !before.includes(id))),
    namesOf(before.filter((id) => !after.includes(id))),
  )
  // A note can't be put back on a fendle the person can only read or no longer has.
  const canUndo = before.every((id) => after.includes(id) || named(id).takesNotes)
  const action = canUndo ? { label: ACTION.undo, onPress: () => undo(client, opId) } : undefined
  say({ kind: 'receipt', text: (await accessLine(client, [change])) ?? filed, action })
  // If the server refuses the move, the message that says so must not be followed by "Elias can now see this note".
  if (action) withdrawUndoOnceEmpty(client, unrefusedMoveRead(opId))
}

/** Shown after a note was saved on fendles that other people see. Does nothing if nobody else sees the note. */
export async function tellWhoSeesNewNote(
  client: LibraryClient,
  { noteId, fendleIds }: { noteId: NoteId; fendleIds: readonly FendleId[] },
): Promise<void> {
  if (fendleIds.length === 0) return
  const named = await fendleNamer(client.db)
  // If the person has lost access to a fendle, the server doesn't add the note to it, and another message says so.
  const after = fendleIds.filter((id) => named(id).takesNotes)
  const text = await accessLine(client, [{ noteId, before: null, after }])
  if (text === null) return
  const takeOff = () => fileWithUndo(client, { noteId, added: [], removed: fendleIds })
  say({ kind: 'receipt', text, action: { label: ACTION.undo, onPress: takeOff } })
  // The server takes the note off if somebody has joined one of the fendles in the meantime.
  withdrawUndoOnceEmpty(client, noteOnFendlesRead(noteId, fendleIds))
}

async function undo(client: LibraryClient, opId: string): Promise<void> {
  try {
    say(undoneWording(await client.write(undoFendleMove, opId)))
  } catch (error) {
    appLog.error('filing.undo', { cause: String(error) })
    say({ kind: 'failure', text: failure({ verb: 'undo', object: 'that change' }) })
  }
}

/** Shows a message at the bottom, where it doesn't cover the note's fendles. */
const say = (message: MessageRequest) => showMessage({ ...message, side: 'foot' })

const NOT_CHANGED = failure({
  verb: 'change',
  object: 'this note’s fendles',
  detail: 'still as they were',
})

function undoneWording(undo: FendleMoveUndo): { kind: 'receipt' | 'failure'; text: string } {
  switch (undo.outcome) {
    case 'cancelled':
      return { kind: 'receipt', text: receipt({ did: 'Move undone' }) }
    // Another move, which reverses this one on the server, is waiting to be sent.
    case 'compensating':
      return { kind: 'receipt', text: receipt({ did: 'Move undone', detail: 'not sent yet' }) }
    case 'nothing-to-undo':
      if (undo.reason === 'no-record') {
        return { kind: 'receipt', text: receipt({ did: 'Nothing to undo' }) }
      }
      return {
        kind: 'failure',
        text: failure({ verb: 'undo', object: 'this move', detail: 'too late' }),
      }
  }
}
