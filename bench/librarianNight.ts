import { setTimeout } from 'node:timers/promises'
import { Sql } from '@fendles/core/schema/sql'
import { isoNow } from '../core/dates/rowTime'
import { idFrom, type NoteId, newId } from '../core/ids/recordId'
import { noteFilings } from '../core/schema/fendleTables'
import { RUN_KINDS } from '../core/wire/agentRuns'
import { startPass } from '../server/librarian/night/pass'
import { unfinishedRuns } from '../server/librarian/runs/agentRuns'
import { inboxIdOf } from '../server/operations/fendleDeletion'
import { fileNotes } from '../server/operations/noteFilings'
import { changeSettings } from '../server/people/personSettings'
import { accountRows, IS_ONE_OF_SQL } from '../server/storage/accountRows'
import { transaction } from '../server/storage/database'
import { changeNote } from './changeNote'
import { median } from './median'
import { reportRatio } from './reportRatio'
import { serverWithLibrary } from './serverWithLibrary'
import { timeOf } from './timeOf'

const IN_INBOX = 20_000
const CHANGES = 200

const { server, person } = await serverWithLibrary('full')
const { context } = server
const rows = accountRows(context.db, person.userId)
const changedNote = await person.note('A note that changes')
fillInbox()
changeSettings(context.db, person.userId, { thirdPartyAiConsent: 'allowed' })
await context.filing.readLibrary(person.userId, new AbortController().signal)

const isAtWork = () => unfinishedRuns(rows, RUN_KINDS.pass).length > 0
const before = await timesToChange(() => true)
startPass(context, person.userId, 'night')
const atNight = await timesToChange(isAtWork)
while (isAtWork()) await setTimeout(100)
// Measure the quiet server before and after the night, because other work on the machine may have changed.
const after = await timesToChange(() => true)
reportRatio(`a change while the Librarian is at work (${atNight.length}), against a quiet server`, [
  median(atNight),
  median([...before, ...after]),
])
await server.stop()

/**
 * Moves many notes to the Inbox. Also cancels the server's other background work on these notes, which would take
 * minutes and be measured too.
 */
function fillInbox(): void {
  const now = isoNow()
  const noteIds = Array.from({ length: IN_INBOX }, (_, n) => idFrom<NoteId>(`note-${n}`))
  transaction(context.db, () => {
    const ofNotes = Sql`"item_id" ${IS_ONE_OF_SQL}`
    rows.updateWhere(noteFilings, { deleted_at: now }, ofNotes, JSON.stringify(noteIds))
    const inbox = { fendleId: inboxIdOf(rows) ?? newId(), by: 'user' } as const
    fileNotes({ rows, now, madeAt: now }, noteIds, inbox)
    context.db.exec(Sql`DELETE FROM related_changes; DELETE FROM note_word_changes`)
  })
}

/** How long the server takes to apply each of several changes to a note, in milliseconds. */
async function timesToChange(shouldContinue: () => boolean): Promise<number[]> {
  const times: number[] = []
  while (times.length < CHANGES && shouldContinue()) {
    times.push(await timeOf(() => changeNote(person, changedNote)))
    await setTimeout(20)
  }
  return times
}
