import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { readersOfFendle } from '../sharing/whoSees'
import { settleInbox } from './fendleDeletion'
import { fendlesOfNote, raiseMembershipRevision, removeNoteFromFendle } from './noteFilings'
import type { ChangeContext } from './outcome'

/**
 * Takes a restored note off the fendles that people can see whom the person doesn't know about (`told`). If it is then
 * on no fendle, it goes to the Inbox.
 */
export function leaveUntoldFendles(
  context: ChangeContext,
  noteId: NoteId,
  told: readonly AccountId[],
): void {
  const { db, account } = context.rows
  const known = [account, ...told]
  const untold = fendlesOfNote(context, noteId).filter((fendleId) =>
    readersOfFendle(db, fendleId).some((reader) => !known.includes(reader)),
  )
  if (untold.length === 0) return
  for (const id of untold) removeNoteFromFendle(context, noteId, id)
  settleInbox(context, noteId, { fallsBackToInbox: true })
  raiseMembershipRevision(context, noteId)
}
