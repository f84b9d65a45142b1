/*
 * Runs two tables of cases, `ROUTES` for requests and `OPERATIONS` for pushed changes, against one
 * server with one person per role. `beforeAll` shares the fendle `trips` and gives each person
 * their standing towards it. `makeSubject` then puts fresh records of the owner inside it for each
 * case, and the roles try the same action on them one after another. Snapshots of the other
 * people's libraries and of the readable notes, taken before and after, reveal unwanted changes. A
 * last test compares both tables with the server's routes and the operation schema, so that
 * additions can't go unnoticed.
 */
import { join } from 'node:path'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type FendleId, type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import {
  attachments,
  note_text_changes,
  recordings,
  thingLinks,
} from '@fendles/core/schema/noteTables'
import { shared_fendle_copies } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { outboxOpSchema } from '@fendles/core/wire/operations'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test } from 'vitest'
import * as Y from 'yjs'
import { createApi } from './api'
import { base64 } from './notes/testWriter'
import { fendleOp, noteOp, thingOp } from './operations/testAccount'
import { revisionOf } from './search/heldSources'
import { openSharer, type Sharer } from './sharing/testSharers'
import { note_documents } from './storage/serverTables'
import { startTestServer, type TestServer } from './testServer'
import { whatSharesAllow } from './trust/testShareRules'

// Tries every request and every operation as each role, on a note on a shared fendle and on everything that belongs to
// the note. If the role doesn't allow it, the server must refuse, reveal none of the note's text and change nothing.

const ROLES = ['stranger', 'invited', 'former', 'reader', 'editor', 'owner'] as const

/**
 * The order of `ROLES` matters. The owner comes last, so the others try while the records are
 * still untouched by the owner's own success.
 */
type Role = (typeof ROLES)[number]

/**
 * These lists must keep the order of `ROLES`, because they are compared with the roles that got
 * through, in the order in which they tried.
 */
const OWNER: Role[] = ['owner']
const EDITORS: Role[] = ['editor', 'owner']
const MEMBERS: Role[] = ['reader', 'editor', 'owner']
/** Requests about the person's own library. Everybody may send them, but nobody can reach another person's data. */
const OWN = null

/** A word that occurs in everything the owner has. */
const SECRET = 'Sapphire'

/** The records that a case is about. They are created again for each case. */
type Subject = {
  /**
   * Also serves as the share key of the note and as the id of its text change, so cases about
   * those need no `on`.
   */
  note: NoteId
  fendle: FendleId
  thing: ThingId
  picture: string
  recording: string
}

type Case = {
  /**
   * With a list, exactly these roles must get through. With null, who got through isn't checked,
   * but everybody except the owner is still checked for leaks and changes.
   */
  may: Role[] | null
  /**
   * Called again for each role, so ids made inside it differ between attempts. Without it, an
   * empty object is sent.
   */
  payload?: (subject: Subject) => object
  /** The id of the record that the request or operation is about, if not the note. */
  on?: (subject: Subject) => string
  /** Whether the request can change who sees what. `trust/accessChanges.test.ts` checks that people are told. */
  changesAccess?: true
}

/**
 * Says that the sender has none of the text yet, so an answer to it has to contain everything the
 * sender may read.
 */
const emptyStateVector = base64(Y.encodeStateVector(new Y.Doc()))

/**
 * Comes from a new document that knows nothing of the note, so it merges as an insertion and needs
 * no earlier read.
 */
function textUpdate(): string {
  const document = new Y.Doc()
  document.getText('body').insert(0, 'Mine ')
  return base64(Y.encodeStateAsUpdate(document))
}

const theThing = ({ thing }: Subject) => thing
const theFendle = ({ fendle }: Subject) => fendle
const theRecording = ({ recording }: Subject) => recording
/**
 * A function, because `recipe` gets its value in `beforeAll`, after the tables below have been
 * built.
 */
const theRecipe = () => recipe

/** Identifies the transcript of the note's recording. */
const transcript = { ref: 'whole transcript', revision: revisionOf({ text: SECRET }) }

/**
 * Describes what goes back into the restored fendle: the subject's fendle as a child, and its note
 * and thing as members.
 */
const restoredFendle = ({ note, fendle, thing }: Subject) => ({
  childIds: [fendle],
  childNames: {},
  inboxRemovals: [{ itemId: note, inboxId: fendle }],
  memberships: [{ itemId: note, assignedBy: 'user' }],
  entityFiles: [{ entityId: thing, assignedBy: 'user' }],
})

/**
 * Contains no `update`, so it only reads. That is why readers may send it, but not the variant
 * with new text.
 */
const exchange = { knownTaskActions: [], stateVector: emptyStateVector, deviceId: 'one' }
const addedFile = () => ({
  id: newId(),
  kind: 'image',
  mime: 'image/png',
  inline: true,
  filename: 'a.png',
  byteSize: 3,
  addedAt: new Date().toISOString(),
})

/** All routes except those in `ELSEWHERE`. */
const ROUTES: Record<string, Case> = {
  'GET /v1/notes/:id/access': { may: MEMBERS },
  'POST /v1/notes/:id/text': { may: MEMBERS, payload: () => exchange },
  'POST /v1/notes/:id/text with new text': {
    may: EDITORS,
    // The added `update` is the only difference from the case above, and it is what a reader must
    // be refused for.
    payload: () => ({ ...exchange, update: textUpdate() }),
  },
  'POST /v1/notes/:id/media/:kind/:file/prepare': { may: MEMBERS },
  'POST /v1/attachments/:file/prepare-copy': { may: MEMBERS },
  // Refuses everybody here, because `If-Match` is missing. `files/sharedFiles.test.ts` tests it with that header.
  'GET /v1/notes/:id/media/:kind/:file': { may: OWN },
  'GET /v1/notes/:id/link': { may: OWN },
  'POST /v1/notes/:id/held-sources/open': {
    may: OWN,
    // The range covers the whole transcript: `SECRET` has 8 characters, so it runs from 0 to 8 and
    // matches the quote.
    payload: () => ({
      sourceLocator: { ...transcript, range: { start: 0, end: SECRET.length }, quote: SECRET },
    }),
  },
  'POST /v1/notes/:id/held-sources/read': {
    may: OWNER,
    payload: () => ({
      ref: transcript.ref,
      fieldRevision: transcript.revision,
      format: 'text',
      view: 'canonical',
      around: { start: 0, end: 1 },
      before: 0,
      after: 0,
    }),
  },

  'POST /v1/note-actions/:id/duplicate': {
    may: MEMBERS,
    // Each role asks for a copy under a new id, so the copies of reader, editor and owner don't
    // collide.
    payload: () => ({ id: newId(), content: 'Copy', title: null }),
    changesAccess: true,
  },
  'GET /v1/note-actions/:id/export': { may: OWNER },
  'POST /v1/note-actions/restore': {
    may: OWN,
    payload: ({ note }) => ({ ids: [note] }),
    changesAccess: true,
  },
  'GET /v1/note-actions/:id/restore-review': { may: OWN, on: () => restoredNote },
  'POST /v1/note-actions/:id/restore-review': {
    may: OWNER,
    on: () => restoredNote,
    // Looks up the review when the request is made, because the id is stored with the restored
    // note and isn't known when this table is built.
    payload: () => ({
      reviewId: people.owner.rows.find(notes, restoredNote)?.restore_review_id,
      choices: [],
    }),
  },
  // After the review above, there are no tasks left to restore.
  'POST /v1/note-actions/restore-tasks': {
    may: OWN,
    payload: () => ({ ids: [restoredNote] }),
  },
  'GET /v1/recently-deleted': { may: OWN },

  'GET /v1/attachments': { may: OWN },
  'GET /v1/items/:id/attachments': { may: OWNER },
  'POST /v1/items/:id/attachments/upload': { may: OWNER, payload: addedFile },
  'PATCH /v1/items/:id/attachments/:file': {
    may: OWNER,
    payload: () => ({ extractedText: 'Read' }),
  },
  'POST /v1/items/:id/attachments/:file/reextract': { may: OWNER },
  'POST /v1/items/:id/attachments/:file/recipes': {
    may: OWN,
    payload: () => ({ recipeKeys: ['1'] }),
  },
  'POST /v1/uploads/audio': {
    may: OWNER,
    payload: ({ recording }) => ({ recordingId: recording }),
  },
  'GET /v1/recordings/:id/audio': { may: OWNER, on: theRecording },
  'POST /v1/recordings/:id/transcribe': { may: OWNER, on: theRecording },

  'POST /v1/items/:id/opened': { may: OWNER },
  'GET /v1/items/:id/source/words': { may: OWNER },
  'POST /v1/items/:id/source/retry': { may: OWNER },
  'POST /v1/items/:id/keep-offers/ask': { may: OWNER, payload: () => ({ description: 'All' }) },
  'POST /v1/items/:id/transform': { may: OWNER, payload: () => ({ action: 'list' }) },
  'POST /v1/items/:id/related/refresh': { may: OWNER },
  'POST /v1/items/:id/recipes/read': { may: OWN, payload: () => ({ requestId: newId() }) },
  'GET /v1/recipes/:id/read': { may: OWNER, on: theRecipe },
  'POST /v1/recipes/:id/read': {
    may: OWNER,
    on: theRecipe,
    payload: ({ note }) => ({ itemId: note, idempotencyKey: newId() }),
  },
  'POST /v1/search/meaning': { may: OWN, payload: () => ({ q: 'by the sea' }) },

  'POST /v1/entities/:id/relookup': {
    may: OWNER,
    on: theThing,
    payload: () => ({ part: 'match' }),
  },
  'POST /v1/entities/:id/recipe-matches': { may: OWNER, on: theRecipe },
  'POST /v1/entities/:id/recipe-art': { may: OWNER, on: theRecipe },

  'POST /v1/categories/:id/restore': {
    may: OWNER,
    // There is one deleted fendle for the whole run. It stays deleted until the owner, the last
    // role, restores it here.
    on: () => deletedFendle,
    payload: restoredFendle,
    changesAccess: true,
  },
  'POST /v1/categories/:id/describe': { may: OWNER, on: theFendle },
  'POST /v1/categories/:id/fill': { may: OWNER, on: theFendle, payload: () => ({ name: 'Sea' }) },
  'POST /v1/agent/refile': { may: OWN, payload: ({ note }) => ({ itemIds: [note] }) },

  'GET /v1/shares/by-me': { may: OWN },
  'GET /v1/shares/:kind/:id': { may: MEMBERS },
  'POST /v1/shares/:kind/:id': {
    may: OWNER,
    // Invites an address that belongs to none of the roles. `changesAccess` isn't set, so the case
    // also checks that an invitation alone lets none of them read more.
    payload: () => ({ email: 'new@example.test', role: 'reader' }),
  },
  'POST /v1/shares/:kind/:id/stop': { may: OWNER, payload: () => ({ accessRevision: 1 }) },
}

/** Routes that aren't tested here. Most have nothing to do with notes, fendles and what belongs to them. */
const ELSEWHERE = [
  'me',
  'dev',
  'sync',
  'device-tokens',
  'notification-targets',
  'save-timings',
  'ai',
  'transcribe',
  'places',
  'recipe-art',
  'entities/foods',
  'invitations',
  'imports',
  // `chat/answers.test.ts` tests questions about other people's notes.
  'chat/',
  // Takes no ids: everybody gets their own library.
  'export',
  'agent/(?!refile)',
  'recipe-records',
  'recipe-media',
  'recipes/(?!:id/read$)',
  'shares/:kind/:id/(:share|restore|leave)',
  'share-captures',
]

/**
 * A change nested in the payload of another operation. It has its own `opId` and names the thing
 * itself, so the server has to check it as well as the operation around it.
 */
const innerOp = ({ thing }: Subject, payload: object) => ({
  opId: newId(),
  clientUpdatedAt: isoNow(),
  entity: 'entity',
  entityId: thing,
  op: 'upsert',
  payload,
})

/**
 * The first word of a key is the entity, and a key containing "delete" is pushed as a delete.
 * Anything after that, as in "category upsert inside the fendle", only keeps the key unique.
 */
const OPERATIONS: Record<string, Case> = {
  'item upsert': { may: OWNER, payload: () => ({ content: 'Mine' }) },
  'item delete': { may: OWNER, changesAccess: true },
  'share_capture upsert': {
    may: OWNER,
    payload: ({ note }) => ({ shareKey: note, sharedText: 'Mine', revision: 1 }),
  },
  'share_capture delete': {
    may: OWN,
    payload: ({ note }) => ({ shareKey: note }),
    changesAccess: true,
  },
  'item_category upsert': {
    may: OWNER,
    // The note starts on its own fendle inside `trips`, so this files it on the shared parent as
    // well.
    payload: () => ({ categoryId: trips }),
    changesAccess: true,
  },
  'item_category delete': {
    may: OWNER,
    payload: ({ fendle }) => ({ categoryId: fendle }),
    changesAccess: true,
  },
  'correction upsert': {
    may: EDITORS,
    changesAccess: true,
    // Moves the note from its fendle to `trips`. Editor and owner push the same move in turn, and
    // both must be applied, although the editor's has gone first.
    payload: ({ note, fendle }) => ({
      itemId: note,
      itemContent: '',
      field: 'categories',
      oldValue: [fendle],
      newValue: [trips],
      expectedCategoryIds: [fendle],
    }),
  },
  'item_entity upsert': { may: OWNER, payload: ({ thing }) => ({ entityId: thing }) },
  'item_entity delete': { may: OWNER, payload: ({ thing }) => ({ entityId: thing }) },
  'note_pair upsert': {
    may: OWNER,
    payload: () => ({ otherItemId: restoredNote, kind: 'linked' }),
  },
  'note_look upsert': { may: MEMBERS, payload: () => ({ state: 'AAA=', lookedAt: isoNow() }) },
  'fendle_suggestion_decision upsert': {
    may: OWN,
    payload: ({ fendle }) => ({ categoryId: fendle, decision: 'dismissed' }),
  },
  'note_text_change upsert': { may: OWNER, payload: () => ({ undoneAt: isoNow() }) },

  'entity upsert': { may: OWNER, on: theThing, payload: () => ({ name: 'Mine' }) },
  'entity delete': { may: OWN, on: theThing },
  'entity_kind upsert': {
    may: OWNER,
    on: theThing,
    // The thing was made as a task, so this asks for the kind it already has.
    payload: () => ({ from: 'task', to: 'task' }),
  },
  'entity_category upsert': {
    may: OWNER,
    on: theThing,
    payload: ({ fendle }) => ({ categoryId: fendle }),
  },
  'entity_category delete': {
    may: OWN,
    on: theThing,
    payload: ({ fendle }) => ({ categoryId: fendle }),
  },
  'task_action upsert': {
    may: OWNER,
    on: theThing,
    payload: (subject) => ({ operations: [innerOp(subject, { state: 'done' })] }),
  },
  'recipe_action upsert': {
    may: OWNER,
    on: theThing,
    // The precondition holds because `makeSubject` creates the thing as an open task.
    payload: (subject) => ({
      recipeId: subject.thing,
      taskPreconditions: [{ id: subject.thing, expectedFields: { state: 'open' } }],
      operations: [innerOp(subject, { name: 'Mine' })],
    }),
  },
  'recipe_record upsert': {
    may: OWNER,
    // The record doesn't exist yet, so its id tells the server nothing about whose it is. Only the
    // `recipeId` in the payload leads to the owner.
    on: () => newId(),
    payload: () => ({
      recipeId: recipe,
      expectedRevision: 0,
      content: {
        kind: 'issue_acknowledgment',
        sourceRevisionId: newId(),
        field: 'yield',
        reason: 'Missing',
        acknowledged: true,
      },
    }),
  },

  'category upsert': {
    may: OWNER,
    on: theFendle,
    // A new name for each attempt, so a push that wrongly got through would show in the owner's
    // library.
    payload: () => ({ name: newId() }),
    changesAccess: true,
  },
  'category upsert inside the fendle': {
    may: OWNER,
    // The fendle is new, so permission has to come from the parent in the payload. Even an editor
    // of that parent is refused.
    on: () => newId(),
    payload: ({ fendle }) => ({ parentId: fendle, name: newId() }),
  },
  'category delete': { may: OWNER, on: theFendle, changesAccess: true },

  'recording upsert': {
    may: OWNER,
    // Again a new id, with the note in the payload as the only link to the owner.
    on: () => newId(),
    payload: ({ note }) => ({ itemId: note, recordedAt: isoNow() }),
  },
  'recording delete': { may: OWN, on: theRecording },
  'attachment delete': { may: OWN, on: ({ picture }) => picture },
}

/** Operations that aren't tested here, because only the owner's devices know the ids of these rows. */
const OWN_ROWS = [
  'smart_fendle',
  'account_layout',
  'shopping_change',
  'connection',
  'synced_record',
  'suggestion_decision',
  'merge_decision',
  'delete_decision',
  'named_thing_verdict',
  'keep_offer_decision',
  'keep_offer_mark',
]

let server: TestServer
/**
 * Filled in `beforeAll` and used by all cases, so what one case changes for these people is still
 * there in the next.
 */
let people: Record<Role, Sharer>
let trips: FendleId
/** Another note on a shared fendle. It was deleted and restored, but its task is still deleted. */
let restoredNote: NoteId
/** On the restored note. */
let recipe: ThingId
let deletedFendle: FendleId

// The steps depend on each other: people before shares, shares before the restored note, and the
// recipe before it is read.
beforeAll(async () => {
  // Never called, because every recording with sound already has a transcript.
  const transcriber = { url: 'http://127.0.0.1', key: 'test-key', model: 'test-model' }
  server = await startTestServer({ transcriber })
  const opened = await Promise.all(ROLES.map((role) => openSharer(server, role)))
  // `Promise.all` keeps the order of its input, so `opened[index]` is the person for
  // `ROLES[index]`.
  people = Object.fromEntries(ROLES.map((role, index) => [role, opened[index]])) as typeof people
  for (const person of opened) await person.allowAi()
  const { owner, invited, former, reader, editor } = people
  trips = await owner.fendle(`${SECRET} trips`)
  const target = { kind: 'fendle', id: trips } as const
  // The former member joins as an editor and accepts like the others, so the role tests access
  // that really existed and was then ended.
  for (const person of [former, reader, editor]) {
    await owner.share(target, person, person === reader ? 'reader' : 'editor')
    await person.answer()
  }
  await owner.end(target, former)
  // The invited person never answers. This makes sure that the invitation is still pending when
  // the cases run.
  expect((await owner.share(target, invited)).state).toBe('invited')

  restoredNote = await owner.note(`${SECRET} inland`, trips)
  deletedFendle = await owner.fendle(`${SECRET} lakes`, trips)
  recipe = newId()
  // The recipe and the task are put on the note before it is deleted, so that the deletion and the
  // later restore concern them too.
  const outcomes = await owner.outcomes(
    ...thingOn(restoredNote, recipe, { kind: 'recipe' }),
    ...thingOn(restoredNote, newId(), OPEN_TASK),
    noteOp(restoredNote, {}, { op: 'delete' }),
    fendleOp(deletedFendle, {}, { op: 'delete' }),
  )
  // The set folds equal outcomes into one, so a single outcome other than "applied" fails here
  // instead of confusing later cases.
  expect([...new Set(outcomes)]).toEqual(['applied'])
  const told = [reader.userId, editor.userId]
  await owner.post(paths.note.restore, { ids: [restoredNote], told })
  await owner.post(paths.recipe.read(recipe), { itemId: restoredNote, idempotencyKey: newId() })
})
afterAll(() => server.stop())

const OPEN_TASK = { kind: 'task', state: 'open' }

const thingOn = (note: NoteId, id: ThingId, kind: object) => [
  thingOp(id, { name: SECRET, origin: 'person', ...kind }),
  { entity: 'item_entity', entityId: note, payload: { entityId: id } },
]

/**
 * Everything hangs on a new fendle inside `trips`. Reader and editor reach it through their share
 * of `trips`, so nothing has to be shared again for each case.
 */
async function makeSubject(): Promise<Subject> {
  const { owner } = people
  const fendle = await owner.fendle(`${SECRET} ${newId()}`, trips)
  const [note, thing, recording] = [newId(), newId(), newId()]
  // Reading this link fails at once, because the address isn't public.
  const sharedText = `${SECRET} by the sea http://127.0.0.1/`
  // The share capture creates the note, so it comes before the operations that file the note or
  // attach something to it.
  const outcomes = await owner.outcomes(
    {
      entity: 'share_capture',
      entityId: note,
      payload: { shareKey: note, sharedText, revision: 1 },
    },
    { entity: 'item_category', entityId: note, payload: { categoryId: fendle } },
    ...thingOn(note, thing, OPEN_TASK),
    { entity: 'entity_category', entityId: thing, payload: { categoryId: fendle } },
    { entity: 'recording', entityId: recording, payload: { itemId: note, recordedAt: isoNow() } },
  )
  expect([...new Set(outcomes)]).toEqual(['applied'])
  // As if the server had transcribed the recording and changed the note's text.
  owner.rows.update(recordings, recording, { transcript_status: 'done', transcript_text: SECRET })
  const times = { created_at: isoNow(), updated_at: isoNow() }
  // Uses the note's id as the id of the change, because the case "note_text_change upsert" has no
  // `on` and so pushes the note's id.
  owner.rows.insert(note_text_changes, { id: note, item_id: note, ...times })
  const { uploadUrl } = (await owner.post(paths.files.uploadAudio, { recordingId: recording })).body
  // The sound and the picture consist of the secret word as well, so an answer that hands out
  // either file is noticed.
  await fetch(uploadUrl, { method: 'PUT', body: SECRET })
  return { note, fendle, thing, recording, picture: await owner.attach(note, SECRET) }
}

/**
 * The libraries of everybody except the asker, without fields that the server updates on its own.
 * For example, the server copies a note's text from `note_documents` to `content` later.
 */
function othersLibraries(asker: Sharer): string {
  // `note_documents` is added below because `content` is ignored: a change to a note's text has to
  // show there.
  const tables = [notes, noteFilings, fendles, things, thingFilings, thingLinks, attachments]
  const libraries = Object.values(people)
    .filter((person) => person !== asker)
    .map(({ rows }) =>
      [...tables, recordings, note_documents].map((table) => rows.where(table, Sql`true`)),
    )
  // Returning undefined drops a field from the JSON. What is left is one string, which can be
  // compared before and after an attempt.
  return JSON.stringify(libraries, (field, value) =>
    IGNORED_FIELDS.test(field) ? undefined : value,
  )
}

/**
 * The first group matches the beginning of a name and the second its end. So `transcript_status`,
 * `transcript_text` and `updated_at` are ignored, while `name` and `deleted_at` are compared.
 */
const IGNORED_FIELDS =
  /^(content|title|source|classification|processing|transcript|membership)|(updated_at|since)$/

/**
 * `:kind` means different things: under `/notes/` it is a kind of file, elsewhere a kind of shared
 * thing. So `/v1/shares/:kind/:id` becomes `/v1/shares/note/` followed by the id.
 */
function addressOf(pattern: string, id: string, { picture }: Subject): string {
  return pattern
    .replace(':kind', pattern.includes('/notes/') ? 'attachments' : 'note')
    .replace(':id', id)
    .replace(':file', picture)
}

/**
 * Asks the sharing rules about the server's own database file, not the API under test. Gives the
 * note ids of each person, in the order of `ROLES`.
 */
function readableNotes(): string {
  const { notesFor } = whatSharesAllow(join(server.folder, 'server.db'))
  const ofEach = Object.values(people).map(({ userId }) => notesFor(userId).map(({ id }) => id))
  return JSON.stringify(ofEach)
}

/**
 * Whether a request was allowed. Some refusals have the status 200, so the body counts too. The status 501 only means
 * that this server has no AI provider.
 */
const wasAllowed = (status: number, body: string) =>
  (status < 400 || status === 501) && !/"kind":"(denied|refused)"/.test(body)

test.each(Object.entries(ROUTES))(
  'lets only the right people request %s',
  async (route, { may, payload, on, changesAccess }) => {
    // Only the first two words count, so "POST /v1/notes/:id/text with new text" requests the same
    // address as the case without the addition.
    const [method = '', pattern = ''] = route.split(' ')
    // All six roles act on the same subject, so what an earlier role was allowed to change is
    // still changed for the later ones.
    const subject = await makeSubject()
    const path = addressOf(pattern, on?.(subject) ?? subject.note, subject)
    const readableBefore = readableNotes()
    const gotThrough: Role[] = []
    for (const role of ROLES) {
      const before = othersLibraries(people[role])
      // `fetch` rejects a GET request that has a body.
      const body = method === 'GET' ? undefined : (payload?.(subject) ?? {})
      const answer = await people[role].ask(path, { method, body })
      const text = await answer.text()
      // Fails only for the status 400, and then shows the role and the answer. A malformed request
      // would be turned down for everybody and prove nothing about permissions.
      expect([role, answer.status, text]).not.toEqual([role, 400, text])
      if (wasAllowed(answer.status, text)) gotThrough.push(role)
      else if (role === 'owner') console.error(route, answer.status, text)
      // Those who may do this can see the secret and change the owner's records, so the two checks
      // below are for the others.
      if (may?.includes(role) || (may === OWN && role === 'owner')) continue
      expect([role, text]).not.toEqual([role, expect.stringContaining(SECRET)])
      // Compares with `===` and a message, so a failure names the role instead of printing two
      // whole libraries.
      expect(othersLibraries(people[role]) === before, `${role} changed something`).toBe(true)
    }
    if (may) expect(gotThrough).toEqual(may)
    // Runs after all roles have tried, so it also covers what the permitted ones did.
    if (!changesAccess)
      expect(readableNotes() === readableBefore, 'The access of others changed').toBe(true)
  },
)

test.each(Object.entries(OPERATIONS))(
  'lets only the right people push %s',
  async (name, { may, payload, on, changesAccess }) => {
    const [entity = ''] = name.split(' ')
    const subject = await makeSubject()
    const readableBefore = readableNotes()
    const gotThrough: Role[] = []
    for (const role of ROLES) {
      const before = othersLibraries(people[role])
      // Unlike in the requests above, this is called for each role, so cases that create a record
      // get a new id for each attempt.
      const entityId = on?.(subject) ?? subject.note
      const op = { entity, op: name.includes('delete') ? 'delete' : 'upsert' } as const
      const [result] = await people[role].push({
        ...op,
        entityId,
        payload: payload?.(subject) ?? {},
      })
      // Anything but "applied" counts as a refusal. If it happens to the owner, it is logged,
      // because the comparison below shows only roles and no reason.
      if (result?.result === 'applied') gotThrough.push(role)
      else if (role === 'owner') console.error(name, result)
      if (may?.includes(role) || (may === OWN && role === 'owner')) continue
      expect(withoutKnownNames(JSON.stringify(result), people[role])).not.toContain(SECRET)
      expect(othersLibraries(people[role]) === before, `${role} changed something`).toBe(true)
    }
    if (may) expect(gotThrough).toEqual(may)
    if (!changesAccess)
      expect(readableNotes() === readableBefore, 'The access of others changed').toBe(true)
  },
)

/** Refusals name the fendle that a change was about, which people may read if they can see that fendle. */
function withoutKnownNames(text: string, { rows }: Sharer): string {
  // Taken from the asker's own copies of shared fendles. If one is called "Sapphire trips", that
  // name is cut out of the refusal, and any "Sapphire" left over is a leak. An empty name removes
  // nothing.
  const known = rows.where(shared_fendle_copies, Sql`true`).map(({ name }) => name ?? '')
  return known.reduce((rest, name) => rest.replaceAll(name, ''), text)
}

test('every route and operation is tested here or listed as an exception', () => {
  // Matches beginnings of paths, so `me` covers everything that starts with `/v1/me`. The
  // lookaheads keep single routes in: `agent/(?!refile)` leaves `/v1/agent/refile` to be tested
  // here.
  const isElsewhere = new RegExp(`^/v1/(${ELSEWHERE.join('|')})`)
  const routes = createApi(server.context).routes.filter(
    ({ method, path }) => method !== 'ALL' && path.startsWith('/v1/') && !isElsewhere.test(path),
  )
  // Cuts off additions such as " with new text". The rest must equal the registered method and
  // pattern exactly, including parameter names like `:file`.
  const testedRoutes = new Set(Object.keys(ROUTES).map((route) => route.replace(/ with .*/, '')))
  const missing = routes
    .map(({ method, path }) => `${method} ${path}`)
    .filter((route) => !testedRoutes.has(route))
  expect([...new Set(missing)]).toEqual([])
  // Reads the possible values of `entity` from the schema itself, so a newly added entity fails
  // this test until it is listed.
  const entities = outboxOpSchema._zod.propValues.entity ?? new Set()
  // Compares entities only. An entity counts as tested as soon as one of its operations is in the
  // table.
  const tested = new Set([
    ...OWN_ROWS,
    ...Object.keys(OPERATIONS).map((name) => name.split(' ')[0]),
  ])
  expect([...entities].filter((entity) => !tested.has(String(entity)))).toEqual([])
})
