import type { StatementSync } from 'node:sqlite'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { once } from '@fendles/core/values/once'
import type { Ai } from '../ai/ai'
import type { ForPerson } from '../ai/openProvider'
import type { Job, Jobs } from '../jobs/jobs'
import { nextTurn } from '../jobs/nextTurn'
import { yieldToRequests } from '../jobs/yieldToRequests'
import { type Note, refreshNote } from '../notes/changeNoteText'
import { isAiAllowed } from '../people/personSettings'
import { ownSharedFendles } from '../sharing/seenByOthers'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { isStorageTrouble } from '../storage/isStorageTrouble'
import type { WakeUps } from '../sync/wakeUps'
import { askForFendles, type FilingLibrary } from './askForFendles'
import { createCorrections } from './corrections'
import { type FilingGuess, fileNewNote, isFiledByHand } from './fileNewNote'
import { filingPaths } from './filingPaths'
import { createFilingWords } from './filingWords'
import { type FendlePaths, findBestFendle, likelyFendles, usualShares } from './findBestFendle'
import { textOfNote } from './noteStems'
import { suggestFendle } from './suggestFendle'
import { sharedFendlePaths, suggestSharedFendles } from './suggestSharedFendles'

/** How long filing may keep other requests waiting at a time. */
const SLICE_MS = 30
/** For work that nobody is waiting for. */
const SHORT_SLICE_MS = 5
/** New notes are filed after this time, even if a large library hasn't been read completely. */
const MAX_READING_MS = 2000
const MAX_NOTES_PER_RUN = 100
const MAX_GUESSED = 1000
const QUESTIONS_AT_ONCE = 4

type Parts = { db: Database; ai: ForPerson<Ai> | null; jobs: Jobs; wakeUps: WakeUps }

export type Filing = ReturnType<typeof createFiling>

/** Files new notes on fendles, by comparing words with the rest of the library or by asking a model. */
export function createFiling({ db, ai, jobs, wakeUps }: Parts) {
  const words = createFilingWords(db)
  const correctionsFor = createCorrections(db)
  db.exec(Sql`CREATE INDEX IF NOT EXISTS items_waiting ON items (account, created_at)
    WHERE classification_status = 'pending' AND deleted_at IS NULL`)
  db.exec(Sql`CREATE INDEX IF NOT EXISTS items_guessed ON items (account, created_at)
    WHERE classification_is_guess = 1 AND deleted_at IS NULL`)
  const guessed = db.prepare(Sql`SELECT id FROM items
    WHERE account = ? AND classification_is_guess = 1 AND deleted_at IS NULL
    ORDER BY created_at DESC LIMIT ${MAX_GUESSED}`)
  const prepareWaiting = (condition: Sql) =>
    db.prepare(Sql`SELECT id FROM items
      WHERE account = ? AND classification_status = 'pending' AND deleted_at IS NULL ${condition}
      ORDER BY created_at DESC LIMIT ${MAX_NOTES_PER_RUN}`)
  const waiting = prepareWaiting(Sql``)
  // An import adds thousands of notes at once, too many to ask a model about.
  const waitingImported = prepareWaiting(Sql`AND source = 'import'`)
  const waitingWritten = prepareWaiting(Sql`AND source <> 'import'`)

  const idsOf = (found: StatementSync, account: AccountId) =>
    found.all(account).map(({ id }) => String(id))

  const usesOf = (note: Note) => words.usesIn(note.user_id, textOfNote(note))

  /**
   * Prepares a function that guesses the fendle of a note from its words. Other requests run during the preparation,
   * because there may be thousands of fendles.
   */
  async function guessByWords(account: AccountId): Promise<(note: Note) => FilingGuess | null> {
    const noteCounts = words.noteCounts(account)
    await nextTurn()
    const wordCounts = words.wordCounts(account)
    await nextTurn()
    const paths = filingPaths(accountRows(db, account))
    await nextTurn()
    const library = { shares: usualShares({ noteCounts, wordCounts }, paths), paths }
    return (note) => {
      const best = findBestFendle({ words: usesOf(note), ...library })
      return best && { fendleIds: [best.fendleId], confidence: best.confidence, title: null }
    }
  }

  /**
   * The server must never make a note visible to others by filing it. Shared fendles are only suggested to the person,
   * and the note goes to the best private one or the Inbox.
   */
  function findPrivateFendle(rows: AccountRows, note: Note, guess: FilingGuess | null) {
    const shared = ownSharedFendles(rows)
    const othersPaths = sharedFendlePaths(rows)
    const isPrivate = (id: FendleId) => !shared.has(id) && !othersPaths.has(id)
    const best = (paths: FendlePaths) => {
      const noteCounts = words.noteCounts(rows.account)
      const wordCounts = words.wordCounts(rows.account)
      const shares = usualShares({ noteCounts, wordCounts }, paths)
      return findBestFendle({ words: usesOf(note), shares, paths })
    }
    const ownPaths = once(() => filingPaths(rows))
    const bestOfAll =
      othersPaths.size > 0 ? best({ get: (id) => othersPaths.get(id) ?? ownPaths().get(id) }) : null
    const found = [...(guess?.fendleIds ?? []), ...(bestOfAll ? [bestOfAll.fendleId] : [])]
    const alsoFits = [...new Set(found.filter((id) => !isPrivate(id)))]

    const fendleIds = guess?.fendleIds.filter(isPrivate) ?? []
    const isKept = fendleIds.length === guess?.fendleIds.length
    if (!guess || isKept || fendleIds.length > 0) {
      return { privateGuess: guess && { ...guess, fendleIds }, alsoFits }
    }
    const next = best({ get: (id) => (isPrivate(id) ? ownPaths().get(id) : undefined) })
    const confidence = next?.confidence ?? 1
    return {
      privateGuess: { ...guess, fendleIds: next ? [next.fendleId] : [], confidence },
      alsoFits,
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
        const note = refreshNote(rows, id, now)
        if (!note || !isWaiting(note)) return
        const { privateGuess, alsoFits } = findPrivateFendle(rows, note, guessFendles(note))
        fileNewNote({ rows, now }, note, privateGuess)
        suggestSharedFendles(rows, note.id, alsoFits)
        if (privateGuess?.idea) suggestFendle(rows, note.id, privateGuess.idea)
      })
    } catch (error) {
      if (isStorageTrouble(error)) throw error
      // A note that fails must not keep the others waiting.
      console.error(error)
      const failed = { classification_status: 'failed', processing_step: 'failed', updated_at: now }
      rows.update(notes, id, failed)
    }
  }

  /** False if the time was too short to read all recent changes of the library. */
  function catchUp(account: AccountId, sliceMs = SLICE_MS): boolean {
    const end = performance.now() + sliceMs
    return transaction(db, () => words.catchUp(account, end))
  }

  /** False if more notes are waiting when the time is up. */
  async function fileByWords(account: AccountId, found: StatementSync): Promise<boolean> {
    if (idsOf(found, account).length === 0) return true
    const guessFendles = await guessByWords(account)
    await nextTurn()
    if (!isAiAllowed(db, account)) return true
    const end = performance.now() + SLICE_MS
    return transaction(db, () => {
      for (const id of idsOf(found, account)) {
        file(account, id, guessFendles)
        // Checked at the end, so that at least one note is filed each time.
        if (performance.now() > end) break
      }
      return idsOf(found, account).length === 0
    })
  }

  async function fileByModel(model: Ai, note: Note, stopped: AbortSignal): Promise<void> {
    const account = note.user_id
    const needsModel = !isTooShort(note) && !isFiledByHand(accountRows(db, account), note.id)
    const guess = needsModel ? await guessByModel(model, note, stopped) : null
    file(account, note.id, () => guess)
  }

  async function guessByModel(
    model: Ai,
    note: Note,
    stopped: AbortSignal,
  ): Promise<FilingGuess | null> {
    try {
      const text = textOfNote(note)
      return await askForFendles(model, { text, ...libraryFor(note.user_id, [text]) }, stopped)
    } catch (error) {
      stopped.throwIfAborted()
      console.error(
        'Could not ask the model where to file a note. Filing it by its words instead.',
        String(error),
      )
      return (await guessByWords(note.user_id))(note)
    }
  }

  function libraryFor(account: AccountId, texts: readonly string[]): FilingLibrary {
    const counts = words.noteCounts(account)
    const likely = texts.flatMap((text) => likelyFendles(words.usesIn(account, text)))
    return {
      fendles: accountRows(db, account)
        .where(fendles, Sql`"deleted_at" IS NULL`)
        .map(({ id, name, description, parent_id: parentId }) => ({
          id,
          name,
          description,
          parentId,
          noteCount: counts.get(id) ?? 0,
        })),
      likelyIds: [...new Set(likely)],
      corrections: correctionsFor(account, texts.join('\n')),
    }
  }

  async function fileBatchByModel(
    model: Ai,
    account: AccountId,
    stopped: AbortSignal,
  ): Promise<void> {
    const rows = accountRows(db, account)
    const found = idsOf(waitingWritten, account)
      .slice(0, QUESTIONS_AT_ONCE)
      .map((id) => refreshNote(rows, id, isoNow()))
    const batch = found.filter((note) => note !== undefined)
    await Promise.all(batch.map((note) => fileByModel(model, note, stopped)))
  }

  function fileSoon(account: AccountId): void {
    jobs.add({ kind: 'file_notes', account, subject: account })
  }

  return {
    /**
     * Files the notes that have just arrived. If there is a model, or this takes too long, a background job does it.
     */
    async fileNew(account: AccountId): Promise<void> {
      // Storing the notes may have taken a while, so let other requests run first.
      await nextTurn()
      if (!isAiAllowed(db, account) || idsOf(waiting, account).length === 0) return
      try {
        const isRead = !ai && catchUp(account)
        // Let other requests run before the notes are filed. One of them may turn AI off or delete the account.
        if (isRead) await nextTurn()
        if (!isAiAllowed(db, account)) return
        if (!isRead || !(await fileByWords(account, waiting))) fileSoon(account)
      } catch (error) {
        // The notes are already stored, so the device must not get an error and send them again.
        console.error(error)
        fileSoon(account)
      }
      wakeUps.wake(account)
    },

    fileSoon,
    forget: words.forget,
    libraryFor,
    guessByWords,

    /** Updates the index of words. Call this before guessing the fendles of many notes. */
    async readLibrary(account: AccountId, stopped: AbortSignal): Promise<void> {
      while (!stopped.aborted && !catchUp(account, SHORT_SLICE_MS)) await yieldToRequests()
    },

    /** Newest first. */
    guessedNotes: (account: AccountId): NoteId[] =>
      guessed.all(account).map(({ id }) => idFrom(String(id))),

    async fileWaiting({ account }: Job, stopped: AbortSignal): Promise<void> {
      const mayContinue = () => !stopped.aborted && isAiAllowed(db, account)
      const end = performance.now() + MAX_READING_MS
      let hasReadAll = false
      while (mayContinue() && !hasReadAll && performance.now() < end) {
        await nextTurn()
        hasReadAll = catchUp(account)
      }
      // Imported notes wait for the whole library. Compared with a part of it, most would go to the Inbox, and others
      // to a wrong fendle.
      const ready = hasReadAll ? waiting : waitingWritten
      while (mayContinue() && idsOf(ready, account).length > 0) {
        await nextTurn()
        if (hasReadAll) await fileByWords(account, waitingImported)
        if (ai) await fileBatchByModel(ai(account), account, stopped)
        else await fileByWords(account, waitingWritten)
        wakeUps.wake(account)
      }
      // Read the rest of the library in a new job, so that other accounts get their turn.
      if (mayContinue() && !hasReadAll) fileSoon(account)
    },
  }
}

function isWaiting(note: Note): boolean {
  return note.classification_status === 'pending' && note.deleted_at === null
}

function isTooShort(note: Note): boolean {
  return [...textOfNote(note).replace(/\s/g, '')].length < 2
}
