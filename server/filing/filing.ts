import type { DatabaseSync } from 'node:sqlite'
import { setImmediate } from 'node:timers/promises'
import { isoNow } from '@fendles/core/dates/rowTime'
import type { AccountId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import type { Ai } from '../ai/ai'
import type { Job, Jobs } from '../jobs/jobs'
import { currentNote } from '../notes/changeNoteText'
import { isAiAllowed } from '../people/personSettings'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { isStorageTrouble } from '../storage/isStorageTrouble'
import type { WakeUps } from '../sync/wakeUps'
import { askForFendles, type FilingQuestion } from './askForFendles'
import { bestFendle, likelyFendles } from './bestFendle'
import { createCorrections } from './corrections'
import { type FilingGuess, fileNewNote, isFiledByHand } from './fileNewNote'
import { filingPaths } from './filingPaths'
import { createFilingWords } from './filingWords'
import { textOfNote } from './noteStems'

/** So short that nobody notices who waits for an answer meanwhile. */
const SLICE_MS = 30
/** A large library takes minutes to read for the first time. New notes don't wait for that. */
const LONGEST_READING_MS = 2000
const MOST_AT_ONCE = 100
const QUESTIONS_AT_ONCE = 4

type Note = StoredRow<typeof notes>

type Parts = { db: DatabaseSync; ai: Ai | null; jobs: Jobs; wakeUps: WakeUps }

export type Filing = ReturnType<typeof createFiling>

/** Finds a fendle for each new note: by the words of the library, or by asking a model. */
export function createFiling({ db, ai, jobs, wakeUps }: Parts) {
  const words = createFilingWords(db)
  const correctionsFor = createCorrections(db)
  db.exec(`CREATE INDEX IF NOT EXISTS items_waiting ON items (account, created_at)
    WHERE classification_status = 'pending' AND deleted_at IS NULL`)
  const waiting = db.prepare(`SELECT id FROM items
    WHERE account = ? AND classification_status = 'pending' AND deleted_at IS NULL
    ORDER BY created_at DESC LIMIT ${MOST_AT_ONCE}`)

  const waitingIds = (account: AccountId) => waiting.all(account).map(({ id }) => String(id))

  const usesOf = (note: Note) => words.usesIn(note.user_id, textOfNote(note))

  /** Gives the rule for all notes of an account, with what it compares them with. */
  function guessByWords(account: AccountId): (note: Note) => FilingGuess | null {
    const library = { notes: words.notes(account), paths: filingPaths(accountRows(db, account)) }
    return (note) => {
      const best = bestFendle({ words: usesOf(note), ...library })
      return best && { fendleIds: [best.fendleId], confidence: best.confidence, title: null }
    }
  }

  function file(
    account: AccountId,
    id: string,
    guessFendles: (note: Note) => FilingGuess | null,
  ): void {
    const rows = accountRows(db, account)
    const now = isoNow()
    try {
      transaction(db, () => {
        const note = currentNote(rows, id, now)
        if (note && isWaiting(note)) fileNewNote({ rows, now }, note, guessFendles(note))
      })
    } catch (error) {
      if (isStorageTrouble(error)) throw error
      // One note that we fail at must not keep all the others waiting.
      console.error(error)
      const failed = { classification_status: 'failed', processing_step: 'failed', updated_at: now }
      rows.update(notes, id, failed)
    }
  }

  /** Reads a little of what changed in the library. Says whether that was all. */
  function catchUp(account: AccountId): boolean {
    const end = performance.now() + SLICE_MS
    return transaction(db, () => words.catchUp(account, end))
  }

  /** Says whether all are filed. */
  function fileByWords(account: AccountId): boolean {
    const end = performance.now() + SLICE_MS
    return transaction(db, () => {
      const guessFendles = guessByWords(account)
      for (const id of waitingIds(account)) {
        file(account, id, guessFendles)
        // Only now, so that each time at least one note gets its fendle.
        if (performance.now() > end) break
      }
      return waitingIds(account).length === 0
    })
  }

  async function fileByModel(model: Ai, note: Note, stopped: AbortSignal): Promise<void> {
    const account = note.user_id
    const isAsked = !isThin(note) && !isFiledByHand(accountRows(db, account), note.id)
    const guess = isAsked ? await guessByModel(model, note, stopped) : null
    file(account, note.id, () => guess)
  }

  async function guessByModel(
    model: Ai,
    note: Note,
    stopped: AbortSignal,
  ): Promise<FilingGuess | null> {
    try {
      return await askForFendles(model, questionAbout(note), stopped)
    } catch (error) {
      stopped.throwIfAborted()
      console.error('A note is filed by its words, as the model gave no answer.', String(error))
      return guessByWords(note.user_id)(note)
    }
  }

  function questionAbout(note: Note): FilingQuestion {
    const account = note.user_id
    const counts = words.notes(account)
    return {
      text: textOfNote(note),
      fendles: accountRows(db, account)
        .where(fendles, '"deleted_at" IS NULL')
        .map(({ id, name, description, parent_id: parentId }) => ({
          id,
          name,
          description,
          parentId,
          noteCount: counts.get(id) ?? 0,
        })),
      likelyIds: likelyFendles(usesOf(note)),
      corrections: correctionsFor(account, textOfNote(note)),
    }
  }

  async function askAboutSome(model: Ai, account: AccountId, stopped: AbortSignal): Promise<void> {
    const rows = accountRows(db, account)
    const found = waitingIds(account)
      .slice(0, QUESTIONS_AT_ONCE)
      .map((id) => currentNote(rows, id, isoNow()))
    const asked = found.filter((note) => note !== undefined)
    await Promise.all(asked.map((note) => fileByModel(model, note, stopped)))
  }

  function fileSoon(account: AccountId): void {
    jobs.add({ kind: 'file_notes', account, subject: account })
  }

  return {
    /** Files what just came in, unless that takes longer than its device should wait. */
    fileNew(account: AccountId): void {
      if (!isAiAllowed(db, account) || waitingIds(account).length === 0) return
      try {
        if (ai || !catchUp(account) || !fileByWords(account)) fileSoon(account)
      } catch (error) {
        // The notes themselves are safe, so their device must not send them again for this.
        console.error(error)
        fileSoon(account)
      }
      wakeUps.wake(account)
    },

    fileSoon,
    forget: words.forget,

    async fileWaiting({ account }: Job, stopped: AbortSignal): Promise<void> {
      const goesOn = () => !stopped.aborted && isAiAllowed(db, account)
      const end = performance.now() + LONGEST_READING_MS
      let hasReadAll = false
      while (goesOn() && !hasReadAll && performance.now() < end) {
        await setImmediate()
        hasReadAll = catchUp(account)
      }
      while (goesOn() && waitingIds(account).length > 0) {
        await setImmediate()
        if (ai) await askAboutSome(ai, account, stopped)
        else fileByWords(account)
        wakeUps.wake(account)
      }
      // The rest is read in its turn, after the jobs of others.
      if (goesOn() && !hasReadAll) fileSoon(account)
    },
  }
}

function isWaiting(note: Note): boolean {
  return note.classification_status === 'pending' && note.deleted_at === null
}

/** A letter or two blanks are about nothing. */
function isThin(note: Note): boolean {
  return [...textOfNote(note).replace(/\s/g, '')].length < 2
}
