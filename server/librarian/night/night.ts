import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { runToEnd } from '@fendles/core/values/runToEnd'
import { AiTurnedOffError } from '../../ai/openProvider'
import type { ServerContext } from '../../context'
import { giveWay } from '../../jobs/giveWay'
import { isAiAllowed, type PersonSettings, readSettings } from '../../people/personSettings'
import { type AccountRows, accountRows } from '../../storage/accountRows'
import { type Filings, filingsOf } from '../acts/filings'
import { openProposals } from '../acts/openProposals'
import { noteIdsOf, type ProposedAct } from '../acts/proposedAct'
import { createTruth } from '../acts/stillTrue'
import { type Asker, createAsker } from '../model/asker'

export type NightContext = Pick<
  ServerContext,
  'db' | 'ai' | 'filing' | 'jobs' | 'librarian' | 'log' | 'wakeUps'
>

export type Note = StoredRow<typeof notes>

/** How long others wait at most while a night reads the library. */
const SLICE_MS = 5

/** One time of going through a library, with all that its steps share. */
export type Night = {
  context: NightContext
  rows: AccountRows
  settings: PersonSettings
  /** Null while no model is set up. */
  asker: Asker | null
  stopped: AbortSignal
  /** What earlier passes proposed, as far as it is still true. */
  waiting: readonly ProposedAct[]
  /** The notes that these are about: one proposal at a time is enough. */
  waitingIds: ReadonlySet<NoteId>
  /** Reads a note, and remembers where it was: a pass takes minutes, and the person goes on. */
  look(id: NoteId): Note | null
  /** Where each of the notes was that were looked at. */
  filings: ReadonlyMap<NoteId, Filings>
  /** Call it between any two pieces of work: others get their turn after each slice. */
  pause(): Promise<void>
}

/** What a step found: some of it may be done without asking, if the person lets it. */
export type Found = { act: ProposedAct; isFree: boolean }

export function openNight(
  context: NightContext,
  account: AccountId,
  stopped: AbortSignal,
  answerTimeoutMs?: number,
): Night {
  const { db, ai } = context
  const rows = accountRows(db, account)
  const { leftOf } = createTruth(rows, 'librarian')
  const waiting = openProposals(rows, 'librarian')
    // Takes long to look up in a large library, and each pass does so anew.
    .filter(({ op_type }) => op_type !== 'rebuild_library')
    .flatMap((act) => runToEnd(leftOf(act)) ?? [])
  const filings = new Map<NoteId, Filings>()
  let end = performance.now() + SLICE_MS
  return {
    context,
    rows,
    waiting,
    waitingIds: new Set(waiting.flatMap(noteIdsOf)),
    settings: readSettings(db, account),
    asker: ai && createAsker({ db, ai }, account, stopped, answerTimeoutMs),
    stopped,
    filings,
    look(id) {
      const note = rows.find(notes, id)
      if (note?.deleted_at !== null) return null
      if (!filings.has(id)) filings.set(id, filingsOf(rows, { kind: 'note', id }))
      return note
    },
    async pause() {
      if (performance.now() < end) return
      await giveWay()
      stopped.throwIfAborted()
      if (!isAiAllowed(db, account)) throw new AiTurnedOffError()
      end = performance.now() + SLICE_MS
    },
  }
}
