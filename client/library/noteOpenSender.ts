import { isoNow } from '@fendles/core/dates/rowTime'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { type NoteOpenedAnswer, noteOpenedAnswerSchema } from '@fendles/core/wire/noteOpened'
import { paths } from '@fendles/core/wire/paths'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import { requireLibraryAccount } from '../database/accountStamp'
import { readLibraryFactsWithPrefix, writeLibraryFact } from '../database/libraryFactTable'
import type { LibraryTransaction } from '../database/port'
import type { LibrarySession, LibraryWorker } from '../sync/libraryWorker'
import { refusalCode } from '../sync/refusalCode'
import { withTimeLimit } from '../sync/withTimeLimit'

/** "offline" can also mean that the request failed. */
export type NoteOpenResult = NoteOpenedAnswer | 'offline'

export type NoteOpenSender = LibraryWorker & { opened(noteId: NoteId): Promise<NoteOpenResult> }

const NOTE_OPEN_PREFIX = 'note-open:'
const REQUEST_TIMEOUT_MS = 20_000

/**
 * Tells the server when an imported note or a copy of a shared note is opened, so that the server
 * reads the note's link if it hasn't done so yet. Notes opened offline are reported later.
 */
export function createNoteOpenSender(session: LibrarySession): NoteOpenSender {
  const { db, userId, api, network, signal } = session
  let retry: ReturnType<typeof setTimeout> | undefined
  let unsubscribeNetwork = () => {}

  const report = (error: unknown) =>
    signal.aborted || session.onError('telling the server a note was opened', error)

  /** Null if the server has to be asked again. */
  async function ask(noteId: NoteId): Promise<NoteOpenedAnswer | null> {
    try {
      const response = await withTimeLimit({ ms: REQUEST_TIMEOUT_MS, signal }, async (stopping) => {
        const headers = await api.getHeaders()
        const url = api.baseUrl + paths.note.opened(noteId)
        return (api.fetch ?? fetch)(url, { method: 'POST', headers, signal: stopping })
      })
      if (response.status === 429) retryAfter(response.headers.get('retry-after'))
      const answer: unknown = await response.json().catch(() => ({}))
      if (response.ok) return noteOpenedAnswerSchema.parse(answer)
      return refusalCode(answer) === NOT_FOUND_CODE ? { status: 'not_needed' } : null
    } catch (error) {
      const isNetworkFailure = error instanceof TypeError
      if (!isNetworkFailure) report(error)
      return null
    }
  }

  function retryAfter(header: string | null): void {
    const ms = header ? millisecondsIn(header) : Number.NaN
    if (Number.isNaN(ms) || retry !== undefined) return
    retry = setTimeout(() => {
      retry = undefined
      void sendWaiting()
    }, ms)
  }

  /** Checks the account first, because the library may just have been emptied for another account. */
  function changeState(change: (tx: LibraryTransaction) => Promise<void>): Promise<void> {
    return db.writeTransaction(async (tx) => {
      await requireLibraryAccount(tx, userId)
      await change(tx)
    })
  }

  const remember = (noteId: NoteId) =>
    changeState((tx) => writeLibraryFact(tx, NOTE_OPEN_PREFIX + noteId, isoNow()))
  const forget = (noteId: NoteId) =>
    changeState((tx) => writeLibraryFact(tx, NOTE_OPEN_PREFIX + noteId, null))

  async function mayNeedProcessing(noteId: NoteId): Promise<boolean> {
    const row = await db.get<{ mayNeedProcessing: number }>(
      Sql`SELECT ifnull(
        (SELECT source = 'import' AND ifnull(import_id, '') != '' FROM items
          WHERE id = ?1 AND deleted_at IS NULL),
        EXISTS (SELECT 1 FROM shared_note_copies WHERE id = ?1)) AS mayNeedProcessing`,
      [noteId],
    )
    return row?.mayNeedProcessing === 1
  }

  async function sendWaiting(): Promise<void> {
    if (!network.isOnline()) return
    try {
      const waiting = await readLibraryFactsWithPrefix(db, NOTE_OPEN_PREFIX)
      for (const name of [...waiting.keys()].sort()) {
        const noteId = idFrom<NoteId>(name.slice(NOTE_OPEN_PREFIX.length))
        if ((await ask(noteId)) === null) return
        await forget(noteId)
      }
    } catch (error) {
      report(error)
    }
  }

  return {
    start(): void {
      unsubscribeNetwork = network.subscribe(sendWaiting)
      void sendWaiting()
    },

    flush: sendWaiting,

    async opened(noteId) {
      try {
        if (!(await mayNeedProcessing(noteId))) return { status: 'not_needed' }
        const answer = network.isOnline() ? await ask(noteId) : null
        await (answer ? forget(noteId) : remember(noteId))
        return answer ?? 'offline'
      } catch (error) {
        report(error)
        return 'offline'
      }
    },

    stop(): void {
      unsubscribeNetwork()
      clearTimeout(retry)
    },
  }
}

/** For longer delays, setTimeout fires immediately. */
const MAX_TIMER_MS = 2 ** 31 - 1

/** The header contains either seconds or a date. */
function millisecondsIn(retryAfter: string): number {
  const seconds = Number(retryAfter)
  const ms = Number.isNaN(seconds) ? Date.parse(retryAfter) - Date.now() : seconds * 1000
  return Math.min(Math.max(0, ms), MAX_TIMER_MS)
}
