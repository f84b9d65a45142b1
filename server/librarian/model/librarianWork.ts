import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { runToEnd } from '@fendles/core/values/runToEnd'
import { AiNotAllowedError } from '../../ai/openProvider'
import type { ServerContext } from '../../context'
import { createPause } from '../../jobs/createPause'
import { isAiAllowed, type PersonSettings, readSettings } from '../../people/personSettings'
import { type AccountRows, accountRows } from '../../storage/accountRows'
import { createOpenActCheck } from '../acts/createOpenActCheck'
import { type Filings, filingsOf } from '../acts/filings'
import { openProposals } from '../acts/openProposals'
import { noteIdsOf, type ProposedAct } from '../acts/proposedAct'
import { type Asker, createAsker } from './asker'

export type LibrarianContext = Pick<
  ServerContext,
  'db' | 'ai' | 'filing' | 'jobs' | 'librarian' | 'log' | 'wakeUps'
>

export type Note = StoredRow<typeof notes>

/**
 * What the Librarian needs to go through a library, to fill a fendle, or to plan new fendles for
 * the whole library.
 */
export type LibrarianWork = {
  context: LibrarianContext
  rows: AccountRows
  settings: PersonSettings
  /** Null if no model is set up. */
  asker: Asker | null
  stopped: AbortSignal
  /** Undecided suggestions of earlier passes that would still change something. */
  waiting: readonly ProposedAct[]
  /** The notes in `waiting`. A pass suggests nothing new for them. */
  waitingIds: ReadonlySet<NoteId>
  /** Also stores the note's fendles in `filings`. Null for archived notes, which stay where they are. */
  readNote(id: NoteId): Note | null
  /** Each note's fendles when it was read, to notice if the person moves the note during the pass. */
  filings: ReadonlyMap<NoteId, Filings>
  /**
   * Lets other work run if necessary. Call this between any two pieces of work. Throws if the work must stop, for
   * example because the person has turned AI off.
   */
  pause(): Promise<void>
}

export function openLibrarianWork(
  context: LibrarianContext,
  account: AccountId,
  stopped: AbortSignal,
  answerTimeoutMs?: number,
): LibrarianWork {
  const { db, ai } = context
  const rows = accountRows(db, account)
  const { remainderOf } = createOpenActCheck(rows, 'librarian')
  const waiting = openProposals(rows, 'librarian')
    // Leaves out the suggestion to plan new fendles for the whole library. Checking whether it
    // still makes sense is slow in a large library, so that is left to `findRebuild`.
    .filter(({ op_type }) => op_type !== 'rebuild_library')
    .flatMap((act) => runToEnd(remainderOf(act)) ?? [])
  const filings = new Map<NoteId, Filings>()
  const pause = createPause()
  return {
    context,
    rows,
    waiting,
    waitingIds: new Set(waiting.flatMap(noteIdsOf)),
    settings: readSettings(db, account),
    asker: ai && createAsker({ db, ai }, account, stopped, answerTimeoutMs),
    stopped,
    filings,
    readNote(id) {
      const note = rows.find(notes, id)
      if (note?.deleted_at !== null || note.status === 'archived') return null
      if (!filings.has(id)) filings.set(id, filingsOf(rows, { kind: 'note', id }))
      return note
    },
    async pause() {
      if (!(await pause())) return
      stopped.throwIfAborted()
      if (!isAiAllowed(db, account)) throw new AiNotAllowedError()
    },
  }
}
