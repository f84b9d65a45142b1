import { setTimeout } from 'node:timers/promises'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { groupBy } from '@fendles/core/values/groupBy'
import type { StoredFiles } from '../files/storedFiles'
import { createChangedNotes } from '../jobs/changedNotes'
import { yieldToRequests } from '../jobs/yieldToRequests'
import { ignoreDeletedAccounts } from '../storage/accountGuards'
import { IS_ONE_OF_SQL } from '../storage/accountRows'
import {
  beforeCommit,
  type Database,
  transaction,
  withoutWaitingForDisk,
} from '../storage/database'
import { prepared } from '../storage/prepared'
import type { WakeUps } from '../sync/wakeUps'
import { createMoveSteps, keepFromNewcomers } from './inView'
import { updateNoteCopies } from './noteCopies'
import { MAX_PEOPLE_IN_REQUEST, type PeopleBehind, updateSharedFendles } from './sharedFendles'
import { changeShare, followTargets, hasSharesSql, sharesWhere } from './shares'
import { MAX_NOTES_IN_REQUEST, type SharingUpdate } from './sharingUpdate'
import { createTakenOffNotes, moveMarkedNotes, notesToMove } from './takenOffNotes'
import { haveManyMembers, updateNoteAccess } from './updateNoteAccess'

/**
 * After this time, updates in the background let requests through. Short, because a request may have to wait for
 * several slices.
 */
const SLICE_MS = 15
const CHECK_INTERVAL_MS = 200
/**
 * During a large update, devices are notified at most this often, because sending them the new rows slows the update
 * down.
 */
const NOTIFY_INTERVAL_MS = 250

/**
 * Database changes, and what to check after each: a note, a fendle, or a "tree", which is a fendle with everything
 * inside it.
 */
const TRIGGERS = [
  ...[Sql`INSERT`, Sql`UPDATE`].map((event) => ({
    name: Sql`sharing_by_share_${event}`,
    on: Sql`AFTER ${event} ON shares`,
    when: Sql`true`,
    subject: Sql`iif(NEW.kind = 'fendle', 'tree', 'note'), NEW.target`,
  })),
  ...[
    { event: Sql`INSERT`, columns: Sql``, what: Sql`'fendle'` },
    {
      event: Sql`UPDATE`,
      columns: Sql`OF name, parent_id, description, color, icon, sort_order, deleted_at`,
      what: Sql`iif(OLD.parent_id IS NEW.parent_id AND OLD.deleted_at IS NEW.deleted_at, 'fendle', 'tree')`,
    },
  ].map(({ event, columns, what }) => ({
    name: Sql`sharing_by_fendle_${event}`,
    on: Sql`AFTER ${event} ${columns} ON categories`,
    when: Sql`EXISTS (SELECT 1 FROM shares WHERE account = NEW.account AND kind = 'fendle')`,
    subject: Sql`${what}, NEW.id`,
  })),
  {
    name: Sql`sharing_by_filing`,
    on: Sql`AFTER UPDATE OF category_id, deleted_at ON item_categories`,
    // The second condition is for a note that is put back on somebody else's fendle. It may have no
    // rows in `shared_note_access` yet.
    when: Sql`EXISTS (SELECT 1 FROM shared_note_access WHERE id = NEW.item_id) OR NOT EXISTS (
      SELECT 1 FROM categories WHERE account = NEW.account AND id = NEW.category_id)`,
    subject: Sql`'note', NEW.item_id`,
  },
  {
    name: Sql`sharing_by_note`,
    on: Sql`AFTER UPDATE OF deleted_at ON items`,
    when: Sql`OLD.deleted_at IS NOT NEW.deleted_at AND (
      EXISTS (SELECT 1 FROM shared_note_access WHERE id = NEW.id)
      OR EXISTS (SELECT 1 FROM shares WHERE target = NEW.id))`,
    subject: Sql`'note', NEW.id`,
  },
]

const FENDLES_PER_BATCH = 5
/** How many notes of a deleted account are removed in one go. Few, because a hundred people may have a copy of each. */
const NOTES_PER_BATCH = 5
/**
 * After updating fendles for this many people, a request leaves the other fendles to be updated in
 * the background. A person counts once for each fendle.
 */
const MAX_COUNTED_PEOPLE = 50

/** Selects the given fendles and all fendles inside them. */
const TREES_SQL = Sql`WITH RECURSIVE inside (id, account) AS (
    SELECT id, account FROM categories WHERE id ${IS_ONE_OF_SQL}
    UNION SELECT c.id, c.account FROM inside CROSS JOIN categories c
      ON c.account = inside.account AND c.parent_id = inside.id)
  SELECT id FROM inside`

const SEEN_BY_OTHERS_SQL = Sql`SELECT DISTINCT id FROM shared_note_access WHERE owner_id = ?`

export type Sharing = ReturnType<typeof createSharing>

type Parts = { db: Database; files: StoredFiles; wakeUps: WakeUps }

/**
 * Updates everybody's copies of shared notes and fendles after any change, wherever it was made. Some copies are
 * updated later, in the background. Access itself ends immediately, because `rights.ts` reads the shares, not the
 * copies.
 */
export function createSharing({ db, files, wakeUps }: Parts) {
  createTakenOffNotes(db)
  createMoveSteps(db)
  db.exec(Sql`CREATE TABLE IF NOT EXISTS sharing_changes (
    kind TEXT NOT NULL, id TEXT NOT NULL, PRIMARY KEY (kind, id)) STRICT, WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS fendles_behind (fendle TEXT NOT NULL UNIQUE) STRICT;
    CREATE TABLE IF NOT EXISTS people_behind (fendles TEXT NOT NULL, account TEXT NOT NULL,
      since INTEGER NOT NULL, PRIMARY KEY (fendles, account)) STRICT`)
  ignoreDeletedAccounts(db, 'people_behind')
  for (const { name, on, when, subject } of TRIGGERS) {
    // Without "WHERE true", SQLite would read ON CONFLICT as a part of the SELECT.
    db.exec(Sql`DROP TRIGGER IF EXISTS ${name};
      CREATE TRIGGER ${name} ${on} WHEN ${when} BEGIN
        INSERT INTO sharing_changes SELECT ${subject} WHERE true ON CONFLICT DO NOTHING;
      END`)
  }
  db.exec(Sql`CREATE INDEX IF NOT EXISTS shared_fendle_copies_arriving
    ON shared_fendle_copies (notes_arriving) WHERE notes_arriving = 1`)
  const changedNotes = createChangedNotes(
    db,
    Sql`shared_note_changes`,
    [
      { table: Sql`items`, columns: Sql`title, content, source, deleted_at`, noteColumn: Sql`id` },
      {
        table: Sql`item_categories`,
        columns: Sql`category_id, deleted_at, updated_at`,
        noteColumn: Sql`item_id`,
      },
      { table: Sql`stored_files`, columns: Sql`item_id, sha256`, noteColumn: Sql`item_id` },
      { table: Sql`attachments`, columns: Sql`item_id, deleted_at`, noteColumn: Sql`item_id` },
      { table: Sql`recordings`, columns: Sql`item_id, deleted_at`, noteColumn: Sql`item_id` },
      { table: Sql`note_doc_downloads`, columns: Sql`state`, noteColumn: Sql`note_id` },
      {
        table: Sql`note_people_actions`,
        columns: Sql`writer_ids, removed`,
        noteColumn: Sql`note_id`,
      },
    ],
    hasSharesSql,
  )

  function withUpdate(work: (update: SharingUpdate) => void): void {
    const update = { db, now: isoNow(), touched: new Set<AccountId>() }
    work(update)
    for (const account of update.touched) wakeUps.wake(account)
  }

  const queueNotes = db.prepare(Sql`INSERT INTO shared_note_changes
    SELECT account, id FROM items WHERE id IN (SELECT value FROM json_each(?))
    ON CONFLICT DO NOTHING`)
  const queueMembersNotes = db.prepare(Sql`INSERT INTO shared_note_changes
    SELECT account, note FROM taken_off_notes WHERE step <> 'off' ON CONFLICT DO NOTHING`)
  const onFendles = Sql`category_id ${IS_ONE_OF_SQL} AND deleted_at IS NULL`
  const someNotesOn = db.prepare(Sql`SELECT DISTINCT item_id AS id FROM item_categories
    WHERE ${onFendles} LIMIT ${MAX_NOTES_IN_REQUEST + 1}`)
  const queueNotesOnFendles = db.prepare(Sql`INSERT INTO shared_note_changes
    SELECT account, item_id FROM item_categories WHERE ${onFendles} ON CONFLICT DO NOTHING`)

  const ownersOf = db.prepare(Sql`SELECT account AS owner, id FROM items WHERE id ${IS_ONE_OF_SQL}`)

  /**
   * Updates a few notes immediately, because a device shows its own change until it receives new
   * rows. If the change were undone before the update, there would be no new rows, and the device
   * would show the change forever. Many notes, or notes with many members, are updated in the
   * background.
   */
  function updateNotes(update: SharingUpdate, noteIds: NoteId[]): void {
    const ids = JSON.stringify(noteIds)
    if (noteIds.length > MAX_NOTES_IN_REQUEST || haveManyMembers(db, noteIds)) {
      queueNotes.run(ids)
      return
    }
    const found = ownersOf.all(ids) as { owner: AccountId; id: NoteId }[]
    for (const [owner, ownedNotes] of groupBy(found, (note) => note.owner)) {
      updateNoteCopies(update, files, { owner, noteIds: ownedNotes.map(({ id }) => id) })
    }
  }

  const ownersOfFendles = db.prepare(Sql`SELECT account AS owner, id FROM categories
    WHERE id ${IS_ONE_OF_SQL}`)
  const queuePeople = db.prepare(Sql`INSERT INTO people_behind
    SELECT ?, value, ? FROM json_each(?) WHERE true ON CONFLICT DO NOTHING`)

  /** Returns the number of people, including those who are updated later. A person counts once for each fendle. */
  function updateFendles(
    update: SharingUpdate,
    fendleIds: readonly FendleId[],
    behind?: PeopleBehind,
  ): number {
    const found = ownersOfFendles.all(JSON.stringify(fendleIds)) as {
      owner: AccountId
      id: FendleId
    }[]
    let peopleCount = 0
    for (const [owner, ownedFendles] of groupBy(found, (fendle) => fendle.owner)) {
      const ids = ownedFendles.map(({ id }) => id)
      const result = updateSharedFendles(update, { owner, ids }, behind)
      const { changed, people, waiting } = result
      const since = Date.parse(update.now)
      queuePeople.run(JSON.stringify(ids), since, JSON.stringify(waiting))
      peopleCount += people * ids.length
      const list = JSON.stringify(changed)
      const noteIds = someNotesOn.all(list).map(({ id }) => idFrom<NoteId>(String(id)))
      // The notes are updated for everybody at the same time, after the last person has received the fendle.
      const isLater = behind !== undefined || waiting.length > 0
      if (isLater || noteIds.length > MAX_NOTES_IN_REQUEST) queueNotesOnFendles.run(list)
      else updateNotes(update, noteIds)
    }
    queueMembersNotes.run()
    return peopleCount
  }

  const queueFendles = db.prepare(Sql`INSERT INTO fendles_behind
    SELECT value FROM json_each(?) WHERE true ON CONFLICT DO NOTHING`)

  function updateFirstFendles(update: SharingUpdate, fendleIds: readonly FendleId[]): void {
    let peopleCount = 0
    for (let from = 0; from < fendleIds.length; from += FENDLES_PER_BATCH) {
      if (peopleCount >= MAX_COUNTED_PEOPLE) {
        queueFendles.run(JSON.stringify(fendleIds.slice(from)))
        return
      }
      peopleCount += updateFendles(update, fendleIds.slice(from, from + FENDLES_PER_BATCH))
    }
  }

  const takeFendlesBehind = db.prepare(Sql`DELETE FROM fendles_behind WHERE rowid IN (
    SELECT rowid FROM fendles_behind ORDER BY rowid LIMIT ${FENDLES_PER_BATCH}) RETURNING fendle`)

  const takePeopleBehind = db.prepare(Sql`DELETE FROM people_behind WHERE rowid IN (
    SELECT rowid FROM people_behind
    WHERE fendles = (SELECT fendles FROM people_behind ORDER BY rowid LIMIT 1)
    LIMIT ${MAX_PEOPLE_IN_REQUEST}) RETURNING fendles, account, since`)

  /** Returns whether any people or fendles were waiting. */
  function updateSomeWaiting(update: SharingUpdate): boolean {
    return transaction(db, () => {
      const people = takePeopleBehind.all() as {
        fendles: string
        account: AccountId
        since: number
      }[]
      const [first] = people
      if (first) {
        const accounts = people.map(({ account }) => account)
        const since = Math.min(...people.map((one) => one.since))
        updateFendles(update, JSON.parse(first.fendles), { accounts, since })
        return true
      }
      const fendleIds = takeFendlesBehind
        .all()
        .map(({ fendle }) => idFrom<FendleId>(String(fendle)))
      if (fendleIds.length > 0) updateFendles(update, fendleIds)
      return fendleIds.length > 0
    })
  }

  const takeChanges = db.prepare(Sql`DELETE FROM sharing_changes RETURNING kind, id`)

  /**
   * Repeats until there are no more changes, because one change can cause others. For example, deleting a fendle ends
   * its shares.
   */
  function applyChanges(): void {
    let changes = takeChanges.all()
    if (changes.length === 0) return
    withUpdate((update) => {
      while (changes.length > 0) {
        const idsOf = (kind: string) =>
          changes.filter((change) => change.kind === kind).map(({ id }) => idFrom(String(id)))
        const trees: FendleId[] = idsOf('tree')
        followTargets(db, { kind: 'fendle', ids: trees })
        const inTrees = prepared(db, TREES_SQL).all(JSON.stringify(trees)) as { id: FendleId }[]
        updateFirstFendles(update, [
          ...new Set([...idsOf('fendle'), ...inTrees.map(({ id }) => id)]),
        ])
        const noteIds: NoteId[] = idsOf('note')
        followTargets(db, { kind: 'note', ids: noteIds })
        updateNotes(update, noteIds)
        changes = takeChanges.all()
      }
    })
  }
  beforeCommit(db, () => {
    keepFromNewcomers(db)
    applyChanges()
  })

  /** Called when no copies are missing any more. Devices then stop showing that notes are still arriving. */
  const endArrivals = db.prepare(Sql`UPDATE shared_fendle_copies SET notes_arriving = 0
    WHERE notes_arriving = 1 RETURNING account`)

  const hasChanges = db.prepare(Sql`SELECT 1 FROM sharing_changes LIMIT 1`)

  /** Runs one slice of the waiting updates. Returns whether everything is up to date. */
  function runSlice(touched: Set<AccountId>): boolean {
    const end = performance.now() + SLICE_MS
    // Changes that were made outside a transaction haven't been processed yet.
    if (hasChanges.get()) transaction(db, applyChanges)
    const update = { db, now: isoNow(), touched }
    while (updateSomeWaiting(update)) if (performance.now() > end) return false
    const updateNotesOf = (owner: AccountId) =>
      transaction(db, () =>
        changedNotes.processBatches(owner, end, {
          isTooMuch: (noteIds) => haveManyMembers(db, noteIds),
          work(noteIds) {
            moveMarkedNotes(update, notesToMove(db, owner, noteIds))
            updateNoteCopies(update, files, { owner, noteIds })
          },
        }),
      )
    const isDone = changedNotes.takeTurns(end, updateNotesOf)
    if (isDone) for (const { account } of endArrivals.all()) touched.add(idFrom(String(account)))
    return isDone
  }

  return {
    settle: applyChanges,

    /** Ends everything that a person shares and everything shared with them, before their account is deleted. */
    forget(account: AccountId): void {
      // Without `ended_at`, so that nobody can undo this.
      const ended = { state: 'removed', ending: 'deleted', ended_at: null, notes_stay: 0 } as const
      const theirs = sharesWhere(db, Sql`account = ?1 OR member = ?1`, account)
      for (const share of theirs) changeShare(db, share, ended)
      applyChanges()
      // Must run while the person's name is still known, because others are told whose notes they lost.
      const shared = sharesWhere(db, Sql`account = ? AND kind = 'note'`, account)
      const noteIds = shared.map(({ target }) => idFrom<NoteId>(target))
      withUpdate((update) => updateNoteAccess(update, noteIds))
      const nobody = { member: null, invited_email: '' }
      for (const share of sharesWhere(db, Sql`member = ?`, account)) changeShare(db, share, nobody)
    },

    /** Gradually deletes other people's copies of a deleted account's notes. */
    *removeCopiesOfDeleted(account: AccountId): Generator<void> {
      let isBehind = true
      while (isBehind) {
        withUpdate((update) => {
          isBehind = updateSomeWaiting(update)
        })
        yield
      }
      const left = prepared(db, SEEN_BY_OTHERS_SQL).all(account) as { id: NoteId }[]
      const noteIds = left.map(({ id }) => id)
      for (const batch of batchesOf(noteIds, NOTES_PER_BATCH)) {
        withUpdate((update) => updateNoteAccess(update, batch))
        yield
      }
    },

    start(): { stop(): void } {
      const stopping = new AbortController()
      const { signal } = stopping
      const touched = new Set<AccountId>()
      let notifiedAt = 0
      function notify(): void {
        for (const account of touched) wakeUps.wake(account)
        touched.clear()
        notifiedAt = performance.now()
      }
      async function keepUpdating(): Promise<void> {
        while (!signal.aborted) {
          let isDone = true
          try {
            isDone = withoutWaitingForDisk(db, () => runSlice(touched))
          } catch (error) {
            // For example because the disk is full. The changes are still recorded, so this is tried again.
            console.error(error)
          }
          if (isDone || performance.now() - notifiedAt > NOTIFY_INTERVAL_MS) notify()
          // Continues without a pause while there is work, because somebody may be waiting for the notes of a fendle.
          if (isDone) await setTimeout(CHECK_INTERVAL_MS)
          await yieldToRequests()
        }
      }
      void keepUpdating()
      return { stop: () => stopping.abort() }
    },
  }
}
