/*
 * Plays random rounds in which three people share, file, move, merge, delete and restore things,
 * and checks what the app tells them about who will see more or fewer notes. Each step settles all
 * devices, records who can read what, performs one action, settles again and records once more.
 * The difference between the two records must match what the action reported. The records come
 * from the share rules applied to the server's database, so they don't depend on the app's own
 * prediction. The people keep their library through a round, so later steps build on earlier ones.
 */
import { join } from 'node:path'
import {
  readFendleMove,
  readFendleReturn,
  readFiling,
  readMergeDecision,
  readMergeUndo,
  readNoteOfTask,
  readSuggestedFendle,
} from '@fendles/client/reads/sharing/libraryChanges'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import { convertToNote } from '@fendles/client/writes/checklists/convertToNote'
import { decideFendleSuggestion } from '@fendles/client/writes/fendles/decideFendleSuggestion'
import { deleteFendle } from '@fendles/client/writes/fendles/deleteFendle'
import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { moveFendle } from '@fendles/client/writes/fendles/moveFendle'
import { restoreDeletedFendle } from '@fendles/client/writes/fendles/restoreDeletedFendle'
import { changeFendlesOfNotes } from '@fendles/client/writes/notes/fileNotes'
import { acceptMerge, undoMerge } from '@fendles/client/writes/notes/noteMerges'
import { moveSharedNote } from '@fendles/client/writes/sharing/membersNotes'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import {
  share_people,
  shared_fendle_copies,
  shared_fendle_links,
  shared_note_access,
} from '@fendles/core/schema/sharingTables'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import { fendleSuggestions, merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { things } from '@fendles/core/schema/things'
import type {
  AccessChange,
  AffectedPerson,
  LibraryChange,
} from '@fendles/core/sharing/accessChange'
import { othersWouldSeeSchema } from '@fendles/core/wire/othersWouldSee'
import { paths } from '@fendles/core/wire/paths'
import type { ShareTarget } from '@fendles/core/wire/sharing'
import * as fc from 'fast-check'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import type { ProposedAct } from '../librarian/acts/proposedAct'
import { thingOp } from '../operations/testAccount'
import { openSharer } from '../sharing/testSharers'
import { librarian_acts } from '../storage/serverTables'
import { openTestDevice } from '../testDevice'
import { startTestServer, type TestServer } from '../testServer'
import { whatSharesAllow } from './testShareRules'

/** Tests the same few rounds each time. Use `FENDLES_SIGHT_ROUNDS=20` to look for rare faults. */
const { FENDLES_SIGHT_ROUNDS: rounds, FENDLES_SIGHT_SEED: seed = 1 } = process.env
const ROUNDS = { numRuns: Number(rounds ?? 3), seed: Number(seed) }
/**
 * With the default of 3 rounds, a run takes 3 × 14 = 42 steps.
 */
const STEPS = 14

let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

type Person = Awaited<ReturnType<typeof openPerson>>
/** Picks an item at random. The same seed picks the same items. */
type Pick = <Item>(items: readonly Item[]) => Item | undefined
/** What the app told the person about who can see more or less after a change. */
type Told = { gained: AccessChange['gained']; lost?: AccessChange['lost'] }
/** Returns null if nothing was changed. */
type Action = (person: Person, pick: Pick) => Promise<Told | null>

/**
 * Without `lost`, `takeStep` checks only who gained. The object is shared between steps, so an
 * action that adds people to its answer must not add them to this one.
 */
const NOBODY: Told = { gained: [] }

/**
 * Gives a person a connected device, two pairs of nested fendles and a note in each of the four.
 * The nesting matters: sharing or moving an outer fendle can then also affect the notes of the one
 * inside it.
 */
async function openPerson(name: string) {
  const person = await openSharer(server, name)
  const device = await openTestDevice(server, person, `${name}-${newId()}`)
  device.connect()
  onTestFinished(() => device.close())
  const outer = await person.fendle(`House of ${name}`)
  const inner = await person.fendle(`Garden of ${name}`, outer)
  const diary = await person.fendle(`Diary of ${name}`)
  const letters = await person.fendle(`Letters of ${name}`, diary)
  for (const id of [outer, inner, diary, letters]) await person.note(`Note of ${name}`, id)
  const { db } = device
  const all = async <Row>(sql: Sql) => db.getAll<Row>(sql)
  const ids = async <Id>(sql: Sql) => (await all<{ id: Id }>(sql)).map(({ id }) => id)
  return {
    ...person,
    name,
    device,
    all,
    // Reads the device's database, not the server's, so the choice is limited to what the device
    // knows at that moment. Other people's notes are not in `items`; `moveTheirs` relies on that.
    ownNotes: () => ids<NoteId>(Sql`SELECT id FROM items WHERE deleted_at IS NULL ORDER BY id`),
    ownFendles: () =>
      ids<FendleId>(
        Sql`SELECT id FROM categories WHERE deleted_at IS NULL AND name <> 'Inbox' ORDER BY id`,
      ),
    /** Includes other people's fendles on which the person may put notes. */
    writableFendles: () =>
      ids<FendleId>(
        Sql`SELECT id FROM categories WHERE deleted_at IS NULL AND name <> 'Inbox'
        UNION SELECT f.fendle_id FROM shared_fendle_copies f
          JOIN shared_fendle_access a ON a.id = f.fendle_id AND a.role = 'editor' ORDER BY id`,
      ),
    // Predicts from the device's database, so actions call it before they write the change.
    // Afterwards the database would already show the new state.
    whoWouldSee: (change: LibraryChange) => readAccessChange(db, { me: person.userId, change }),
    /** Asks the server for a change, and confirms it if others would see more. */
    async askServer(path: string, body: object = {}): Promise<Told> {
      // `body` is spread last here, so a caller's own `told` replaces the empty list. In the
      // second request `told` comes last, so the people named in the refusal win.
      const first = await person.post(path, { told: [], ...body })
      const refusal = othersWouldSeeSchema.safeParse(first.body)
      // Any other answer counts as nobody gaining, whether the server made the change or refused
      // it for another reason. `takeStep` then fails if someone did gain notes.
      if (!refusal.success) return NOBODY
      const { people } = refusal.data
      const told = people.map(({ userId }) => userId)
      const { status } = await person.post(path, { ...body, told })
      expect(status).toBe(200)
      return { gained: people }
    },
    // Calls the librarian inside the test server's process. Applying and undoing the acts, by
    // contrast, goes through the routes in `decide`.
    async propose(source: 'librarian' | 'rebuild', ...acts: ProposedAct[]) {
      const proposal = { account: person.userId, source, title: 'Test', acts }
      return String(await server.context.librarian.proposeActs(proposal))
    },
  }
}

/**
 * `anyStep` draws from the keys of this object, so a new entry joins the random steps by itself
 * and changes which actions a given seed produces. An action must work out its answer before or
 * while it makes the change, and must return null if it made none, which skips the comparison.
 */
const actions: Record<string, Action> = {
  async file(person, pick) {
    const [note, added] = [pick(await person.ownNotes()), pick(await person.writableFendles())]
    if (!note || !added) return null
    // Leaves out the fendle being added, so that one change never adds and removes the same one.
    // If the note is in no other fendle, `pick` gets an empty list and the note is only added.
    const removed = pick(person.fendlesOf(note).filter((id) => id !== added))
    const leaving = removed ? [{ fendleId: removed, onlyHere: true }] : []
    const plan = { noteIds: [note], added: [added], leaving }
    const told = await person.whoWouldSee(await readFiling(person.device.db, plan))
    const change = { noteIds: [note], added: [added], removed: removed ? [removed] : [] }
    await person.device.write(changeFendlesOfNotes, change)
    return told
  },
  async moveFendle(person, pick) {
    // The two picks are independent, so they may be the same fendle, or the new parent may lie
    // inside the moved one. A move refused with a `FendleRuleError` counts as no change.
    const [fendleId, parentId] = [pick(await person.ownFendles()), pick(await person.ownFendles())]
    if (!fendleId || !parentId) return null
    const move = { fendleId, intoId: parentId }
    const told = await person.whoWouldSee(await readFendleMove(person.device.db, move))
    return unlessRefused(person.device.write(moveFendle, { fendleId, parentId }), told)
  },
  /** Restores a deleted fendle, or deletes one if there is none to restore. */
  async restoreFendle(person, pick) {
    const { device } = person
    const deleted = await person.all<{ id: FendleId }>(
      Sql`SELECT id FROM categories WHERE deleted_at IS NOT NULL ORDER BY id`,
    )
    const back = pick(deleted)?.id
    if (!back) {
      const fendle = pick(await person.ownFendles())
      if (fendle) await device.write(deleteFendle, fendle)
      // Deleting can take notes away from others, but `NOBODY` has no `lost`, so only an
      // unexpected gain would fail this step.
      return NOBODY
    }
    const told = await person.whoWouldSee(await readFendleReturn(device.db, back))
    // The people the device already knows about. They go to the server as `told`, so that it can
    // ask for a confirmation about others.
    const ids = told.gained.map(({ userId }) => userId)
    // Replaces the device's `send` with a wait until nothing is unsent and the device matches the
    // server.
    const client = { ...device, send: () => waitForSharing([person]) }
    const restoring = restoreDeletedFendle(client, back, async (id, body) => {
      const { gained } = await person.askServer(paths.fendle.restore(id), { ...body, told: ids })
      // The app doesn't restore its own copy if the server refuses, for example because of a name that is taken.
      const isRestored = person.rows.find(fendles, id)?.deleted_at === null
      if (!isRestored) throw new FendleRuleError('The server refused to restore the fendle.')
      // Adds only people the device didn't foresee. If the device named A and the server names A
      // and B, only B is added, so A isn't listed twice.
      told.gained.push(...gained.filter(({ userId }) => !ids.includes(userId)))
    })
    // This object is built while the restore is still running. It must hold the same `gained`
    // array, not a copy, because the callback may still push people into it.
    return unlessRefused(restoring, { gained: told.gained })
  },
  async moveTheirs(person, pick) {
    // Notes that are linked in a shared fendle but missing from the person's own `items` belong to
    // someone else.
    const links = await person.all<{ noteId: NoteId; from: FendleId }>(
      Sql`SELECT item_id AS noteId, fendle_id AS "from" FROM shared_fendle_links
      WHERE item_id NOT IN (SELECT id FROM items) ORDER BY id`,
    )
    const [link, to] = [pick(links), pick(await person.writableFendles())]
    if (!link || !to) return null
    // Expects that an accepted move of someone else's note lets none of the others read more.
    return unlessRefused(person.device.write(moveSharedNote, { ...link, to }), NOBODY)
  },
  async makeNoteOfTask(person, pick) {
    const noteId = pick(await person.ownNotes())
    if (!noteId) return null
    const [task, subtask] = [newId(), newId()]
    const made = { kind: 'task', state: 'open', origin: 'person' }
    await person.push(
      thingOp(task, { ...made, name: `Plan ${task}` }),
      thingOp(subtask, { ...made, name: `Part ${task}`, parentEntityId: task }),
      { entity: 'item_entity', entityId: noteId, payload: { entityId: task } },
    )
    // `readNoteOfTask` reads the device's database, so the pushed task, its subtask and the link
    // to the note must have arrived there first.
    await waitForSharing([person])
    const told = await person.whoWouldSee(await readNoteOfTask(person.device.db, task))
    await person.device.write(convertToNote, task)
    return told
  },
  async merge(person, pick) {
    const noteIds = await person.ownNotes()
    const [kept, folded] = [pick(noteIds), pick(noteIds)]
    // Both picks come from the same list, so they can be the same note, which can't be merged with
    // itself.
    if (!kept || !folded || kept === folded) return null
    const id = newId()
    const pair = { primary_item_id: kept, candidate_item_id: folded }
    person.rows.insert(merge_suggestions, { id, ...pair, ...suggestedNow() })
    // The suggestion was inserted directly into the person's rows. This wait brings it to the
    // device, where the next two calls look it up by `id`.
    await waitForSharing([person])
    const told = await person.whoWouldSee(await readMergeDecision(person.device.db, id))
    await person.device.write(acceptMerge, id)
    return told
  },
  async separate(person, pick) {
    // An accepted suggestion alone is not enough: the folded note must still be deleted, otherwise
    // there is nothing to bring back.
    const isMerged = Sql`"status" = 'accepted' AND "candidate_item_id" IN (
      SELECT id FROM items WHERE deleted_at IS NOT NULL)`
    const id = pick(person.rows.idsWhere(merge_suggestions, isMerged))
    // With no merge to undo, the step makes one instead, which gives a later `separate` something
    // to work on.
    if (!id) return actions.merge?.(person, pick) ?? null
    const told = await person.whoWouldSee(await readMergeUndo(person.device.db, id))
    await person.device.write(undoMerge, id)
    // Drops `lost`, so that only the gains of an undone merge are compared.
    return { gained: told.gained }
  },
  async makeSuggestedFendle(person, pick) {
    const [noteId, parentId] = [pick(await person.ownNotes()), pick(await person.ownFendles())]
    if (!noteId || !parentId) return null
    const id = newId()
    const made = { name: `New ${id}`, parent_category_id: parentId, source_item_id: noteId }
    person.rows.insert(fendleSuggestions, { id, ...made, ...suggestedNow() })
    await waitForSharing([person])
    const told = await person.whoWouldSee(await readSuggestedFendle(person.device.db, id))
    await person.device.write(decideFendleSuggestion, id, 'accepted')
    return told
  },
  async restoreNote(person, pick) {
    // Looks in the person's rows, not on the device, because the server does the restoring. If
    // nothing is deleted, the step deletes a note so that a later one can restore it.
    const deleted = person.rows.idsWhere(notes, Sql`"deleted_at" IS NOT NULL`)
    const back = pick(deleted)
    if (back) return person.askServer(paths.note.restore, { ids: [back] })
    const gone = pick(await person.ownNotes())
    if (gone) await person.push({ entity: 'item', entityId: gone, op: 'delete' })
    return NOBODY
  },
  apply: async (person, pick) => (await decide(person, pick, 'proposed')) ?? propose(person, pick),
  // Falls back from undoing to applying to proposing. Starting with no acts, three `takeBack`
  // steps in a row by one person can therefore propose an act, apply it and then undo it.
  takeBack: async (person, pick) =>
    (await decide(person, pick, 'applied')) ?? actions.apply?.(person, pick) ?? null,
}

function suggestedNow() {
  const now = isoNow()
  return { status: 'pending', created_at: now, updated_at: now }
}

/** Creates a proposal, which a later step may apply. */
async function propose(person: Person, pick: Pick): Promise<Told | null> {
  const note = pick(await person.ownNotes())
  const fendleIds = await person.ownFendles()
  // Two different fendles are needed, since the acts below file a note in both, put one inside the
  // other or merge them.
  const [one, other] = [pick(fendleIds), pick(fendleIds)]
  if (!note || !one || !other || one === other) return null
  const act = pick<ProposedAct>([
    { opType: 'set_item_categories', payload: { itemId: note, categoryIds: [one, other] } },
    { opType: 'reparent_category', payload: { categoryId: one, parentId: other } },
    {
      opType: 'merge_categories',
      payload: { sourceCategoryId: one, targetCategoryId: other },
    },
    {
      opType: 'file_cluster',
      payload: {
        itemIds: [note],
        unfileFromOthers: true,
        fendleKey: newId(),
        name: `New ${newId()}`,
        description: null,
        parentId: one,
      },
    },
  ])
  // Of the acts above, only `file_cluster` can be part of a rebuild.
  const isRebuild = act?.opType === 'file_cluster' && pick([true, false])
  if (act) await person.propose(isRebuild ? 'rebuild' : 'librarian', act)
  // A proposal alone must not change what anyone can read, so the step is still checked, with no
  // gains expected.
  return NOBODY
}

/**
 * Applies or undoes one act, depending on the status it looks for. Null means only that no act had
 * that status, which is what lets `apply` and `takeBack` try something else.
 */
async function decide(person: Person, pick: Pick, status: string): Promise<Told | null> {
  const acts = person.rows.where(librarian_acts, Sql`"status" = ?`, status)
  const act = pick(acts.filter((one) => one.change_set_id !== null))
  if (!act) return null
  const { applyChangeSet, undoChangeSet } = paths.librarian
  const pathOf = status === 'proposed' ? applyChangeSet : undoChangeSet
  // Acts without a change set were filtered out above, so the empty string only satisfies the
  // type. Only the picked act is named in the request.
  return person.askServer(pathOf(act.change_set_id ?? ''), { actionIds: [act.id] })
}

/**
 * Takes a change that has already begun. Only a `FendleRuleError` counts as a normal refusal; any
 * other error goes on and fails the test.
 */
async function unlessRefused(change: Promise<unknown>, told: Told): Promise<Told | null> {
  try {
    await change
    return told
  } catch (error) {
    if (error instanceof FendleRuleError) return null
    throw error
  }
}

/** Returns the person who was invited, if any. */
async function shareAtRandom(people: readonly Person[], pick: Pick): Promise<Person | null> {
  const owner = pick(people)
  const member = pick(people.filter((one) => one !== owner))
  if (!owner || !member) return null
  const [note, fendle] = [pick(await owner.ownNotes()), pick(await owner.ownFendles())]
  // The fendle is listed three times, so with both available a fendle is chosen about three times
  // in four and the note once.
  const target: ShareTarget | undefined = pick([
    ...(note ? [{ kind: 'note', id: note } as const] : []),
    ...(fendle ? [1, 2, 3].map(() => ({ kind: 'fendle', id: fendle }) as const) : []),
  ])
  if (!target) return null
  const share = await owner.shareOf(target, member)
  // If this member already has the share, it is ended instead, by the owner or by the member.
  // Nobody was invited then, so the result is null.
  if (share?.state === 'active') {
    if (pick([true, false])) await owner.end(target, member)
    else await member.leave(target, pick(['keep', 'take']))
    return null
  }
  await owner.share(target, member, pick(['editor', 'editor', 'reader']))
  // The invitation must exist before the member can answer it, and the caller's next wait expects
  // the outcome to reach the devices.
  await member.answer()
  return member
}

/** The tables that tell devices where things are and who can see them. */
const COMPARED_TABLES = [
  { table: notes, columns: ['id'] },
  { table: things, columns: ['id'] },
  { table: thingLinks, columns: ['id'] },
  { table: noteFilings, columns: ['id'] },
  { table: fendles, columns: ['id', 'parent_id'] },
  { table: share_people, columns: ['id'] },
  { table: shared_fendle_copies, columns: ['id', 'parent_id'] },
  { table: shared_fendle_links, columns: ['id'] },
  { table: shared_note_access, columns: ['id'] },
  { table: merge_suggestions, columns: ['id', 'status'] },
  { table: fendleSuggestions, columns: ['id', 'status'] },
]

/** Waits until all devices have exactly what sharing allows. */
async function waitForSharing(people: readonly Person[]): Promise<void> {
  const { db } = server.context
  // Not limited to the people passed in: a waiting `change_library` job of any account keeps the
  // wait going.
  const work = db.prepare(Sql`SELECT subject FROM jobs WHERE kind = 'change_library'`)
  // Returns a list of problems rather than true or false, so that a wait that runs out shows whose
  // device differs and in which table.
  async function unsettled(): Promise<unknown[]> {
    const problems: unknown[] = work.all()
    const rules = rulesNow()
    for (const { name, rows, device, userId, mayRead } of people) {
      problems.push(...(await device.unsent()))
      // Compares `mayRead` with the separately computed rules, since matching tables on device and
      // server could still both be wrong.
      const allowed = rules.notesFor(userId).map(({ id }) => id)
      if (!isSame(mayRead(), allowed)) problems.push(`${name}: readable notes`)
      for (const { table, columns } of COMPARED_TABLES) {
        // Tables with a `deleted_at` column are compared by their live rows only, so a deleted row
        // may remain on one side.
        const live = 'deleted_at' in table.columns ? Sql`"deleted_at" IS NULL` : Sql`true`
        // Joins the columns into one text per row. A fendle `f1` inside `f0` becomes `f1 f0`,
        // while one at the top becomes just `f1`, because `concat_ws` skips nulls. A wrong parent
        // therefore shows up as a difference.
        const row = Sql`concat_ws(' ', ${joinSql(columns.map(quoteIdent))})`
        const sql = Sql`SELECT ${row} AS row FROM ${quoteIdent(table.name)} WHERE ${live}`
        const onDevice = await device.db.getAll<{ row: string }>(sql)
        // The server keeps the rows of all accounts in one table, so the device's query needs the
        // account added to it.
        const onServer = db.prepare(Sql`${sql} AND account = ?`).all(rows.account)
        const texts = [onDevice, onServer].map((all) => all.map((one) => String(one.row)))
        if (!isSame(...(texts as [string[], string[]]))) problems.push(`${name}: ${table.name}`)
      }
    }
    return problems
  }
  await expect.poll(unsettled, { interval: 30 }).toEqual([])
}

/**
 * Ignores order but not repeats: `a, b` equals `b, a`, while `a, a` differs from `a`. `toSorted`
 * leaves the callers' arrays as they were.
 */
const isSame = (one: string[], other: string[]) =>
  JSON.stringify(one.toSorted()) === JSON.stringify(other.toSorted())

type Sights = ReturnType<typeof sightsNow>

/**
 * Records one moment. `takeStep` still asks the first record about notes after the change, so its
 * answers must not follow the database.
 */
function sightsNow() {
  const merges = server.context.db
    .prepare(
      Sql`SELECT id, primary_item_id AS kept, candidate_item_id AS folded FROM merge_suggestions
      WHERE status = 'accepted'`,
    )
    .all() as { id: string; kept: string; folded: string }[]
  return { ...rulesNow(), merges }
}

/** Includes a note that was merged into another between these two moments, because its words are there. */
function readableNotes(person: string, now: Sights, other: Sights): Set<string> {
  // Say B is folded into A between the two moments. In the later record, whoever can read A also
  // counts as reading B, so a former reader of B loses nothing, and a person who could read only A
  // gains one note. A merge present in both records adds nothing, since it explains no difference.
  const readable = new Set(now.notesFor(person).map(({ id }) => id))
  for (const { id, kept, folded } of now.merges) {
    if (readable.has(kept) && !other.merges.some((merge) => merge.id === id)) readable.add(folded)
  }
  return readable
}

const rulesNow = () => whatSharesAllow(join(server.folder, 'server.db'))

/** These actions work offline. Offline, the app can't know of people who were invited in the meantime. */
const OFFLINE_ACTIONS = ['file', 'moveFendle']

type Step = ReturnType<typeof anyStep.generate>['value']

/**
 * All random choices of a step are drawn in advance, as 20 numbers from 0 to 999, so the seed
 * decides them before any action runs.
 */
const anyStep = fc.record({
  does: fc.constantFrom(...Object.keys(actions)),
  isShareFirst: fc.boolean(),
  isOffline: fc.boolean(),
  picks: fc.array(fc.nat(999), { minLength: 20, maxLength: 20 }),
})

test('tells a person before a change who will be able to read more or fewer notes, and how many', {
  timeout: 60_000 + ROUNDS.numRuns * 60_000,
}, async () => {
  const anyRound = fc.array(anyStep, { minLength: STEPS, maxLength: STEPS })
  // Each round gets three newly opened people, so shares from an earlier round don't carry over to
  // them. Steps run one after another because each depends on the state left by the last.
  for (const steps of await fc.sample(anyRound, ROUNDS)) {
    const people = await Promise.all(['nora', 'elias', 'mia'].map(openPerson))
    for (const step of steps) await takeStep(people, step)
  }
})

async function takeStep(people: readonly Person[], step: Step): Promise<void> {
  const { does, isShareFirst, isOffline, picks } = step
  const left = picks.values()
  // The remainder turns a number into an index: 17 with 5 items gives index 2. An empty list gives
  // `NaN` and so `undefined`, which callers must handle. Once the 20 numbers are used up, the
  // first item is taken.
  const pick: Pick = (items) => items[(left.next().value ?? 0) % items.length]
  if (isShareFirst) await shareAtRandom(people, pick)
  // Without this wait, effects of the share above or of an earlier step could still arrive after
  // `before` is recorded and be blamed on this action.
  await waitForSharing(people)
  const person = pick(people)
  if (!person) return
  const before = sightsNow()
  // Actions that need the server stay online even if the step asks for offline.
  const isDisconnected = isOffline && OFFLINE_ACTIONS.includes(does)
  if (isDisconnected) await person.device.disconnect()
  const told = await actions[does]?.(person, pick)
  // Happens while the device is cut off, so the action's answer can't take this invitation into
  // account.
  const invited = isDisconnected ? await shareAtRandom(people, pick) : null
  if (isDisconnected) person.device.connect()
  await waitForSharing(people)
  const after = sightsNow()
  if (!told) return

  const others = people.filter((one) => one !== person)
  /** How many notes the app mentioned for each of the others. */
  const countTold = (people: readonly AffectedPerson[]) =>
    others.map(({ userId }) => people.find((one) => one.userId === userId)?.notes ?? 0)
  /** How many notes each of the others can read according to `more`, but not according to `less`. */
  const countDifferent = (more: Sights, less: Sights) =>
    others.map(({ userId }) => {
      // The two records swap places here, so each is compared with the other for merges. With
      // `less` at {a, b} and `more` at {b, c, d}, the result is 2.
      const readable = readableNotes(userId, less, more)
      return readableNotes(userId, more, less).difference(readable).size
    })
  const label = `${person.name}, ${does}, seen by ${others.map(({ name }) => name).join(' and ')}`
  const gained = countDifferent(after, before)
  if (isDisconnected) {
    // Offline, numbers aren't compared, because sharing changed in the meantime. It is only
    // required that everyone who gained notes was either named by the app or just invited.
    const expectedIds = [invited?.userId, ...told.gained.map(({ userId }) => userId)]
    const untold = gained.filter(
      (notes, index) => notes > 0 && !expectedIds.includes(others[index]?.userId),
    )
    expect([label, 'offline', ...untold]).toEqual([label, 'offline'])
    return
  }
  // Both lists follow the order of `others`, with 0 for a person who wasn't mentioned. A missing
  // person, a wrong number and a needless warning therefore all fail.
  expect([label, 'more', ...countTold(told.gained)]).toEqual([label, 'more', ...gained])
  // Actions that report only gains end here. For the others, swapping the two records below turns
  // gained notes into lost ones.
  if (!told.lost) return
  const lost = countDifferent(before, after)
  expect([label, 'less', ...countTold(told.lost)]).toEqual([label, 'less', ...lost])
}
