import { setTimeout } from 'node:timers/promises'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import type { StoredFiles } from '../files/storedFiles'
import { createChangedNotes } from '../jobs/changedNotes'
import { giveWay } from '../jobs/giveWay'
import { passOverDeletedAccounts } from '../storage/accountGuards'
import { IS_ONE_OF_SQL } from '../storage/accountRows'
import {
  beforeCommit,
  type Database,
  transaction,
  withoutWaitingForDisk,
} from '../storage/database'
import { prepared } from '../storage/prepared'
import type { WakeUps } from '../sync/wakeUps'
import { concernMany, settleNoteAccess } from './noteAccess'
import { followNotes } from './noteCopies'
import { AT_ONCE, type Settling } from './settling'
import { PEOPLE_TOGETHER, type PeopleBehind, settleSharedFendles } from './sharedFendles'
import { changeShare, endWithTargets, sharesWhere } from './shares'
import { createTakenOffNotes, moveOn, notesUnderWay } from './takenOffNotes'

/** So short that nobody notices who waits for an answer meanwhile: a request may meet several. */
const SLICE_MS = 15
const LOOK_EVERY_MS = 200
/** Devices that load what came after each slice would keep us from the next one. */
const TELL_EVERY_MS = 250

/** Of whom there are shares. The libraries of everybody else cost nothing here. */
const sharesSql = (account: Sql) => Sql`(EXISTS (SELECT 1 FROM shares WHERE account = ${account})
  OR EXISTS (SELECT 1 FROM shares WHERE member = ${account}))`

/**
 * Changes that may end an access, each with what to look at: a note, a fendle, or a "tree", which is a
 * fendle with all that lie in it.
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
    // The second for what comes back to somebody else's fendle.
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

/** So few fendles that the work on them doesn't hold anybody up, as long as few people see them. */
const FENDLES_TOGETHER = 5
/** Of a deleted account. A hundred people may see each. */
const NOTES_TOGETHER = 5
/** For how many people whoever changes fendles can wait, each counted for each fendle. */
const MAX_COUNTED_PEOPLE = 50

/** From the outermost on: what lies in a fendle comes after it. */
const TREES_SQL = Sql`WITH RECURSIVE inside (id, account) AS (
    SELECT id, account FROM categories WHERE id ${IS_ONE_OF_SQL}
    UNION SELECT c.id, c.account FROM inside CROSS JOIN categories c
      ON c.account = inside.account AND c.parent_id = inside.id)
  SELECT id FROM inside`

const SEEN_BY_OTHERS_SQL = Sql`SELECT DISTINCT id FROM shared_note_access WHERE owner_id = ?`

export type Sharing = ReturnType<typeof createSharing>

type Parts = { db: Database; files: StoredFiles; wakeUps: WakeUps }

/**
 * Keeps what people have of each other's notes and fendles in line with the shares, whoever changes
 * something and wherever. An access ends within the change that ends it, as `rights.ts` reads the
 * shares. The rows of many notes follow a moment later, in slices.
 */
export function createSharing({ db, files, wakeUps }: Parts) {
  createTakenOffNotes(db)
  db.exec(Sql`CREATE TABLE IF NOT EXISTS sharing_changes (
    kind TEXT NOT NULL, id TEXT NOT NULL, PRIMARY KEY (kind, id)) STRICT, WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS fendles_behind (fendle TEXT NOT NULL UNIQUE) STRICT;
    CREATE TABLE IF NOT EXISTS people_behind (fendles TEXT NOT NULL, account TEXT NOT NULL,
      since INTEGER NOT NULL, PRIMARY KEY (fendles, account)) STRICT`)
  passOverDeletedAccounts(db, 'people_behind')
  for (const { name, on, when, subject } of TRIGGERS) {
    db.exec(Sql`DROP TRIGGER IF EXISTS ${name};
      CREATE TRIGGER ${name} ${on} WHEN ${when} BEGIN
        INSERT INTO sharing_changes SELECT ${subject} WHERE true ON CONFLICT DO NOTHING;
      END`)
  }
  db.exec(Sql`CREATE INDEX IF NOT EXISTS shared_fendle_copies_arriving
    ON shared_fendle_copies (notes_arriving) WHERE notes_arriving = 1`)
  const changed = createChangedNotes(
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
    sharesSql,
  )

  function withSettling(work: (settling: Settling) => void): void {
    const settling = { db, now: isoNow(), touched: new Set<AccountId>() }
    work(settling)
    for (const account of settling.touched) wakeUps.wake(account)
  }

  const followThese = db.prepare(Sql`INSERT INTO shared_note_changes
    SELECT account, id FROM items WHERE id IN (SELECT value FROM json_each(?))
    ON CONFLICT DO NOTHING`)
  const followMembersNotes = db.prepare(Sql`INSERT INTO shared_note_changes
    SELECT account, note FROM taken_off_notes WHERE step <> 'off' ON CONFLICT DO NOTHING`)
  const onFendles = Sql`category_id ${IS_ONE_OF_SQL} AND deleted_at IS NULL`
  const someNotesOn = db.prepare(Sql`SELECT DISTINCT item_id AS id FROM item_categories
    WHERE ${onFendles} LIMIT ${AT_ONCE + 1}`)
  const followAllOn = db.prepare(Sql`INSERT INTO shared_note_changes
    SELECT account, item_id FROM item_categories WHERE ${onFendles} ON CONFLICT DO NOTHING`)

  const ownersOf = db.prepare(Sql`SELECT account AS owner, id FROM items WHERE id ${IS_ONE_OF_SQL}`)

  /**
   * A few notes follow at once: a device shows what its person does on a shared fendle until our row
   * covers that. Were it undone before we wrote one, the device would never hear of it. Thousands, or
   * some that a hundred people see, would hold everybody up, so they follow in slices, and until then
   * their rows give nobody any right.
   */
  function letFollow(settling: Settling, noteIds: NoteId[]): void {
    const ids = JSON.stringify(noteIds)
    if (noteIds.length > AT_ONCE || concernMany(db, noteIds)) {
      followThese.run(ids)
      return
    }
    const found = ownersOf.all(ids) as { owner: AccountId; id: NoteId }[]
    for (const [owner, own] of groupBy(found, (note) => note.owner)) {
      followNotes(settling, files, { owner, noteIds: own.map(({ id }) => id) })
    }
  }

  const ownersOfFendles = db.prepare(Sql`SELECT account AS owner, id FROM categories
    WHERE id ${IS_ONE_OF_SQL}`)
  const letPeopleFollow = db.prepare(Sql`INSERT INTO people_behind
    SELECT ?, value, ? FROM json_each(?) WHERE true ON CONFLICT DO NOTHING`)

  /** Gives how many people had to be looked at, each counted for each fendle. */
  function settleFendles(
    settling: Settling,
    fendleIds: readonly FendleId[],
    behind?: PeopleBehind,
  ): number {
    const found = ownersOfFendles.all(JSON.stringify(fendleIds)) as {
      owner: AccountId
      id: FendleId
    }[]
    let seen = 0
    for (const [owner, own] of groupBy(found, (fendle) => fendle.owner)) {
      const ids = own.map(({ id }) => id)
      const settled = settleSharedFendles(settling, { owner, ids }, behind)
      const { changed, people, waiting } = settled
      const since = Date.parse(settling.now)
      letPeopleFollow.run(JSON.stringify(ids), since, JSON.stringify(waiting))
      seen += people * ids.length
      const list = JSON.stringify(changed)
      const noteIds = someNotesOn.all(list).map(({ id }) => idFrom<NoteId>(String(id)))
      // Once for everybody, after the last of them has the fendle.
      const isLater = behind !== undefined || waiting.length > 0
      if (isLater || noteIds.length > AT_ONCE) followAllOn.run(list)
      else letFollow(settling, noteIds)
    }
    followMembersNotes.run()
    return seen
  }

  const letFendlesFollow = db.prepare(Sql`INSERT INTO fendles_behind
    SELECT value FROM json_each(?) WHERE true ON CONFLICT DO NOTHING`)

  /** As with notes, a few fendles follow at once and many a moment later. */
  function settleFirst(settling: Settling, fendleIds: readonly FendleId[]): void {
    let seen = 0
    for (let from = 0; from < fendleIds.length; from += FENDLES_TOGETHER) {
      if (seen >= MAX_COUNTED_PEOPLE) {
        letFendlesFollow.run(JSON.stringify(fendleIds.slice(from)))
        return
      }
      seen += settleFendles(settling, fendleIds.slice(from, from + FENDLES_TOGETHER))
    }
  }

  const takeBehind = db.prepare(Sql`DELETE FROM fendles_behind WHERE rowid IN (
    SELECT rowid FROM fendles_behind ORDER BY rowid LIMIT ${FENDLES_TOGETHER}) RETURNING fendle`)

  const takePeopleBehind = db.prepare(Sql`DELETE FROM people_behind WHERE rowid IN (
    SELECT rowid FROM people_behind
    WHERE fendles = (SELECT fendles FROM people_behind ORDER BY rowid LIMIT 1)
    LIMIT ${PEOPLE_TOGETHER}) RETURNING fendles, account, since`)

  /** Says whether there were any. */
  function settleSomeBehind(settling: Settling): boolean {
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
        settleFendles(settling, JSON.parse(first.fendles), { accounts, since })
        return true
      }
      const fendleIds = takeBehind.all().map(({ fendle }) => idFrom<FendleId>(String(fendle)))
      if (fendleIds.length > 0) settleFendles(settling, fendleIds)
      return fendleIds.length > 0
    })
  }

  const takeChanges = db.prepare(Sql`DELETE FROM sharing_changes RETURNING kind, id`)

  /** Goes on until nothing changes any more: a deleted fendle ends its shares, and so on. */
  function settle(): void {
    let changes = takeChanges.all()
    if (changes.length === 0) return
    withSettling((settling) => {
      while (changes.length > 0) {
        const idsOf = (kind: string) =>
          changes.filter((change) => change.kind === kind).map(({ id }) => idFrom(String(id)))
        const trees: FendleId[] = idsOf('tree')
        endWithTargets(db, { kind: 'fendle', ids: trees })
        const inTrees = prepared(db, TREES_SQL).all(JSON.stringify(trees)) as { id: FendleId }[]
        settleFirst(settling, [...new Set([...idsOf('fendle'), ...inTrees.map(({ id }) => id)])])
        const noteIds: NoteId[] = idsOf('note')
        endWithTargets(db, { kind: 'note', ids: noteIds })
        letFollow(settling, noteIds)
        changes = takeChanges.all()
      }
    })
  }
  beforeCommit(db, settle)

  const arrived = db.prepare(Sql`UPDATE shared_fendle_copies SET notes_arriving = 0
    WHERE notes_arriving = 1 RETURNING account`)

  const hasChanges = db.prepare(Sql`SELECT 1 FROM sharing_changes LIMIT 1`)

  /** Says whether that was all, and adds those whose rows it changed to `touched`. */
  function followAll(touched: Set<AccountId>): boolean {
    const end = performance.now() + SLICE_MS
    // What was written without a transaction.
    if (hasChanges.get()) transaction(db, settle)
    const settling = { db, now: isoNow(), touched }
    while (settleSomeBehind(settling)) if (performance.now() > end) return false
    const follow = (owner: AccountId) =>
      transaction(db, () =>
        changed.seeToTogether(owner, end, {
          isTooMuch: (noteIds) => concernMany(db, noteIds),
          work(noteIds) {
            moveOn(settling, notesUnderWay(db, owner, noteIds))
            followNotes(settling, files, { owner, noteIds })
          },
        }),
      )
    const isDone = changed.takeTurns(end, follow)
    if (isDone) for (const { account } of arrived.all()) touched.add(idFrom(String(account)))
    return isDone
  }

  return {
    settle,

    /** Ends all that a person shares, and has of others, before their account is deleted. */
    forget(account: AccountId): void {
      // Without a time, as an end of the last minutes could still be undone.
      const ended = { state: 'removed', ending: 'deleted', ended_at: null, notes_stay: 0 } as const
      const theirs = sharesWhere(db, Sql`account = ?1 OR member = ?1`, account)
      for (const share of theirs) changeShare(db, share, ended)
      settle()
      // As long as there is a name to tell others whose notes they lost.
      const shared = sharesWhere(db, Sql`account = ? AND kind = 'note'`, account)
      const noteIds = shared.map(({ target }) => idFrom<NoteId>(target))
      withSettling((settling) => settleNoteAccess(settling, noteIds))
      const nobody = { member: null, invited_email: '' }
      for (const share of sharesWhere(db, Sql`member = ?`, account)) changeShare(db, share, nobody)
    },

    /** Takes from others what they still have of a deleted account's notes, a few at a time. */
    *takeBack(account: AccountId): Generator<void> {
      let isBehind = true
      while (isBehind) {
        withSettling((settling) => {
          isBehind = settleSomeBehind(settling)
        })
        yield
      }
      const left = prepared(db, SEEN_BY_OTHERS_SQL).all(account) as { id: NoteId }[]
      const noteIds = left.map(({ id }) => id)
      for (let from = 0; from < noteIds.length; from += NOTES_TOGETHER) {
        const some = noteIds.slice(from, from + NOTES_TOGETHER)
        withSettling((settling) => settleNoteAccess(settling, some))
        yield
      }
    },

    start(): { stop(): void } {
      const stopping = new AbortController()
      const { signal } = stopping
      const touched = new Set<AccountId>()
      let toldAt = 0
      function tell(): void {
        for (const account of touched) wakeUps.wake(account)
        touched.clear()
        toldAt = performance.now()
      }
      async function follow(): Promise<void> {
        while (!signal.aborted) {
          let isDone = true
          try {
            isDone = withoutWaitingForDisk(db, () => followAll(touched))
          } catch (error) {
            // On a full disk, say. All of it is still noted, so the next look tries again.
            console.error(error)
          }
          if (isDone || performance.now() - toldAt > TELL_EVERY_MS) tell()
          // Somebody may be looking on as a fendle fills.
          if (isDone) await setTimeout(LOOK_EVERY_MS)
          await giveWay()
        }
      }
      void follow()
      return { stop: () => stopping.abort() }
    },
  }
}
