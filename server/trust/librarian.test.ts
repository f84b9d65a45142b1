import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { noteRow } from '@fendles/client/database/testRows'
import { type AccountId, type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { readRunDigest } from '@fendles/core/librarian/runDigest'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { at } from '@fendles/core/values/at'
import { agentRunSchema, agentRunsResponseSchema, RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { paths } from '@fendles/core/wire/paths'
import { pushResponseSchema } from '@fendles/core/wire/push'
import * as fc from 'fast-check'
import { expect, onTestFinished, test } from 'vitest'
import { z } from 'zod'
import type { AiSettings } from '../ai/openProvider'
import { startTestProvider } from '../ai/testProvider'
import { openContext, type ServerContext } from '../context'
import type { ProposedAct } from '../librarian/acts/proposedAct'
import { startPass } from '../librarian/night/pass'
import { inboxIdOf } from '../operations/fendleDeletion'
import { createFendle } from '../operations/fendleOperations'
import { fendlesOfNote, fileNote } from '../operations/noteFilings'
import { readSettings } from '../settings'
import { accountRows } from '../storage/accountRows'
import { openDatabase } from '../storage/database'
import { signUpInFolder, startServerProcess } from './testServerProcess'

/** Tests the same few rounds each time. Use `FENDLES_LIBRARIAN_ROUNDS=200` to look for rare faults. */
const { FENDLES_LIBRARIAN_ROUNDS: rounds } = process.env
const ROUNDS = rounds ? { numRuns: Number(rounds) } : { numRuns: 3, seed: 7 }

const NOTES = 400
/** Some acts of the Librarian change this many notes, so that the server can be killed in the middle of one. */
const MAX_NOTES_IN_ACT = 150
/** How many notes the person changes on each device while the Librarian works. */
const ACTIONS = 12

const ACTS = [
  ...(['move', 'gather', 'gatherInKitchen', 'unfile'] as const),
  ...(['merge', 'reparent', 'describe', 'remove'] as const),
]

const anyRound = fc.record({
  acts: fc.uniqueArray(fc.constantFrom(...ACTS), { minLength: 3 }),
  firstNote: fc.nat(NOTES - MAX_NOTES_IN_ACT),
  unfileFromOthers: fc.boolean(),
  /** The server is killed once while the changes are applied, and once while they are undone. */
  killAfterMs: fc.tuple(fc.nat(200), fc.nat(200)),
  isUndone: fc.boolean(),
  actions: fc.array(
    fc.record({
      does: fc.constantFrom('move', 'file', 'delete'),
      note: fc.nat(NOTES / 2 - 1),
      toTrips: fc.boolean(),
    }),
    { minLength: 4 * ACTIONS, maxLength: 4 * ACTIONS },
  ),
})

type Round = ReturnType<typeof anyRound.generate>['value']

/** Where the person last put a note. `isOnly` means that it was taken off all other fendles. */
type Choice = { fendleId: FendleId; isOnly: boolean }

const { applyChangeSet, undoChangeSet } = paths.librarian

test('after the Librarian’s changes are applied and undone, notes are where the person put them', {
  timeout: 60_000 + ROUNDS.numRuns * 180_000,
}, async () => {
  const { userId, library, inFolder, startAgain, ...helpers } = await openLibrary()
  const { decide, runAmidTrouble, expectAsChosen } = helpers
  const applied: string[] = []
  for (const round of await fc.sample(anyRound, ROUNDS)) {
    let id = ''
    await startAgain(async () => {
      id = await inFolder((context) => propose(context, userId, library, round))
    })
    const [firstActions, lastActions] = [
      round.actions.slice(0, 2 * ACTIONS),
      round.actions.slice(2 * ACTIONS),
    ]
    const [first, last] = round.killAfterMs
    await runAmidTrouble(decide(applyChangeSet(id)), first, firstActions)
    if (round.isUndone) await runAmidTrouble(decide(undoChangeSet(id)), last, lastActions)
    else applied.push(id)
  }
  for (const id of applied.toReversed()) await decide(undoChangeSet(id))
  await startAgain(expectAsChosen)
})

test('the Librarian’s nightly changes leave notes where the person puts them meanwhile, and can be undone', {
  timeout: 60_000 + ROUNDS.numRuns * 180_000,
}, async () => {
  const provider = await startTestProvider()
  onTestFinished(() => void provider.stop())
  // Slow enough for the devices to make changes in the meantime.
  provider.answer = (material, question) => sleep(150, answerAtRandom(material, question))
  const { userId, inFolder, startAgain, ...helpers } = await openLibrary(provider.settings)
  const { ask, decide, runAmidTrouble, touched, misplaced, expectAsChosen } = helpers

  const passes = async () => {
    const { runs } = agentRunsResponseSchema.parse(await ask(paths.librarian.runs))
    return runs.filter(({ kind }) => kind === RUN_KINDS.pass)
  }
  async function nightEnds(): Promise<void> {
    while ((await passes()).some(({ finishedAt }) => !finishedAt)) await sleep(50)
  }
  for (const { killAfterMs, actions } of await fc.sample(anyRound, ROUNDS)) {
    await startAgain(async () => {
      await inFolder((context) => startPass(context, userId, 'night'))
    })
    await runAmidTrouble(nightEnds(), killAfterMs[0], actions.slice(0, 2 * ACTIONS))
  }
  const digests = (await passes()).map(({ summary }) => readRunDigest(summary))
  expect(digests).not.toContain(null)
  const applied = digests.flatMap((digest) => digest?.appliedChangeSetId ?? [])
  expect(applied.length).toBeGreaterThan(0)
  await startAgain(async () => expect(await misplaced(touched)).toEqual([]))
  for (const id of applied) await decide(undoChangeSet(id))
  await startAgain(expectAsChosen)
})

/** Simulates a model that gives valid answers but puts notes anywhere. */
function answerAtRandom(material: string, question: string): unknown {
  const [list = ''] = material.split('\n\n')
  const [, ...fendleLines] = list.split('\n')
  const fendlePaths = fendleLines.map((line) => line.split(' — ')[0])
  const anyPath = (index: number) => fendlePaths[(index + material.length) % fendlePaths.length]
  const names = [...material.matchAll(/^n\d+/gm)].map(([name]) => name)
  const fit = (note: string, index: number) => {
    const confidence = index % 3 === 0 ? 0.6 : 1
    return { note, fendle_path: index % 4 ? anyPath(index) : null, sentence: 'p0s0', confidence }
  }
  const subject = { name: `Subject ${newId()}`, description: 'At random', notes: names.slice(0, 9) }
  const lines = material.split('\n').filter((line) => line !== '' && !line.startsWith('- '))
  const answers: Record<string, unknown> = {
    fits: { notes: names.map(fit) },
    new_fendles: { fendles: [subject] },
    descriptions: {
      fendles: lines.map((fendle_path) => ({ fendle_path, description: 'At random' })),
    },
    order: { merges: [{ from_path: anyPath(0), into_path: anyPath(1) }], moves: [] },
  }
  return answers[question]
}

/** Opens a library on a server that can be killed, and two devices that file, move and delete notes. */
async function openLibrary(ai: AiSettings | null = null) {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-librarian-'))
  const { userId, headers } = await signUpInFolder(folder)
  /** Opens the library's data while no server is running. */
  async function inFolder<Result>(look: (context: ServerContext) => Result) {
    const context = openContext({ ...readSettings({}), dataFolder: folder })
    const result = await look(context)
    context.db.close()
    return result
  }
  const library = await inFolder((context) => fillLibrary(context, userId))
  const { noteIds, home, trips, choices } = library
  const fendlesBefore = await inFolder((context) => fendlesOf(context, userId))

  let server = await startServerProcess(folder, undefined, ai)
  const port = Number(new URL(server.url).port)
  onTestFinished(async () => {
    await server.kill()
    await rm(folder, { recursive: true })
  })
  async function startAgain(whileStopped?: () => Promise<void>): Promise<void> {
    await server.kill()
    await whileStopped?.()
    server = await startServerProcess(folder, port, ai)
  }

  const post = (path: string, body: object) =>
    ask(path, { method: 'POST', body: JSON.stringify(body) })

  async function ask(path: string, rest: RequestInit = {}): Promise<unknown> {
    const request = { headers, ...rest }
    while (true) {
      try {
        const answer = await fetch(`http://localhost:${port}${path}`, request)
        expect(answer.status).toBe(200)
        return await answer.json()
      } catch (error) {
        if (!(error instanceof TypeError)) throw error
        await sleep(30)
      }
    }
  }

  const db = openDatabase(folder)
  onTestFinished(() => db.close())
  const readFendles = (noteId: NoteId) => fendlesOfNote({ rows: accountRows(db, userId) }, noteId)

  /** The notes that the person has filed or moved. */
  const touched = new Set<NoteId>()

  /** Changes notes from one of the two devices. Each has its own notes, so the person's last choice is always clear. */
  async function useDevice(nth: 0 | 1, actions: Round['actions']): Promise<void> {
    for (const { does, note, toTrips } of actions) {
      const noteId = at(noteIds, 2 * note + nth)
      const fendleId = toTrips ? trips : home
      await changeNote(does, noteId, fendleId)
      // Spreads the changes over the time that the Librarian works.
      await sleep(60)
      if (does === 'delete') continue
      choices.set(noteId, { fendleId, isOnly: does === 'move' })
      touched.add(noteId)
    }
  }

  async function changeNote(
    does: 'move' | 'file' | 'delete',
    noteId: NoteId,
    fendleId: FendleId,
  ): Promise<void> {
    // Read before the fendles, so that a change between the two is noticed below.
    const revision = accountRows(db, userId).find(notes, noteId)?.membership_revision ?? 0
    const oldValue = readFendles(noteId)
    const stamp = { opId: newId(), entityId: noteId, clientUpdatedAt: new Date().toISOString() }
    const move = { field: 'categories', itemId: noteId, itemContent: '', oldValue }
    const op = {
      move: { entity: 'correction', op: 'upsert', payload: { ...move, newValue: [fendleId] } },
      file: { entity: 'item_category', op: 'upsert', payload: { categoryId: fendleId } },
      delete: { entity: 'item', op: 'delete', payload: {} },
    }[does]
    const answer = await post(paths.sync.push, { ops: [{ ...stamp, ...op }] })
    const { results } = pushResponseSchema.parse(answer)
    expect(results).toMatchObject([{ result: 'applied' }])
    // A move only takes the note off the fendles that the device knew. If the Librarian's work changed them before the
    // move arrived, the person sees the note on another fendle too, and moves it again.
    const isOutdated = results[0]?.membershipRevision !== revision + 1
    if (does === 'move' && isOutdated) await changeNote(does, noteId, fendleId)
  }

  /** Applies or undoes a set of changes. Large sets continue after the server has answered. */
  async function decide(path: string): Promise<void> {
    const { runId } = z.object({ runId: z.string().optional() }).parse(await post(path, {}))
    const hasEnded = async () =>
      !runId || Boolean(agentRunSchema.parse(await ask(paths.librarian.run(runId))).finishedAt)
    while (!(await hasEnded())) await sleep(50)
  }

  /** Runs everything at the same time: the Librarian's work, changes on two devices, and a server that is killed. */
  async function runAmidTrouble(
    work: Promise<void>,
    killAfterMs: number,
    actions: Round['actions'],
  ) {
    const kill = async () => {
      await sleep(killAfterMs)
      await startAgain()
    }
    const devices = [useDevice(0, actions.slice(0, ACTIONS)), useDevice(1, actions.slice(ACTIONS))]
    await Promise.all([work, kill(), ...devices])
  }

  function misplaced(among: ReadonlySet<NoteId>) {
    return inFolder((context) => {
      const rows = accountRows(context.db, userId)
      return [...choices].filter(([noteId, { fendleId, isOnly }]) => {
        const places = fendlesOfNote({ rows }, noteId)
        const isThere = places.includes(fendleId) && !(isOnly && places.length > 1)
        return among.has(noteId) && !isThere
      })
    })
  }

  async function expectAsChosen(): Promise<void> {
    expect(await misplaced(new Set(noteIds))).toEqual([])
    const fendlesNow = await inFolder((context) => fendlesOf(context, userId))
    // New fendles may remain, because the person may have kept a note there.
    expect(fendlesNow).toEqual(expect.arrayContaining(fendlesBefore))
  }

  return {
    userId,
    library,
    touched,
    inFolder,
    startAgain,
    ask,
    decide,
    runAmidTrouble,
    misplaced,
    expectAsChosen,
  }
}

/** Creates notes on some fendles and in the Inbox. */
function fillLibrary({ db }: ServerContext, account: AccountId) {
  const rows = accountRows(db, account)
  const now = new Date().toISOString().replace('Z', '000Z')
  const context = { rows, now, madeAt: now }
  const make = (name: string, parentId: FendleId | null = null): FendleId => {
    const id = newId()
    createFendle(context, id, { name, parentId })
    return id
  }
  const garden = make('Garden')
  const [kitchen, home, trips, shed] = [make('Kitchen'), make('Home'), make('Trips'), make('Shed')]
  const inbox = inboxIdOf(rows) ?? home
  // Many notes are in the Inbox, because the Librarian looks through it at night.
  const fendleIds = [garden, make('Beds', garden), kitchen, home, inbox, inbox, inbox, inbox, inbox]
  const noteIds = Array.from({ length: NOTES }, (): NoteId => newId())
  const choices = new Map<NoteId, Choice>()
  for (const [index, id] of noteIds.entries()) {
    const fendleId = at(fendleIds, index % fendleIds.length)
    // Marked as filed, because the Librarian ignores notes that are waiting to be filed.
    const facts = { content: `Note ${index}`, classification_status: 'classified' }
    rows.insert(notes, noteRow({ id, user_id: account, ...facts }))
    fileNote(context, { noteId: id, fendleId, by: index % 2 ? 'user' : 'llm' })
    choices.set(id, { fendleId, isOnly: true })
  }
  return { noteIds, choices, garden, kitchen, home, trips, shed }
}

type Library = ReturnType<typeof fillLibrary>

async function propose(
  { librarian }: ServerContext,
  account: AccountId,
  { noteIds, garden, kitchen, shed, trips }: Library,
  { acts, firstNote, unfileFromOthers }: Round,
): Promise<string> {
  const itemIds = noteIds.slice(firstNote, firstNote + MAX_NOTES_IN_ACT)
  const third = MAX_NOTES_IN_ACT / 3
  const parts = [itemIds.slice(0, third), itemIds.slice(third, 2 * third), itemIds.slice(2 * third)]
  const [some = [], others = [], rest = []] = parts
  const fendleKey: FendleId = newId()
  const newFendle = { fendleKey, name: `New ${fendleKey}`, description: null }
  const intoKitchen = { filesIntoExisting: true, existingCategoryId: kitchen } as const
  const all: Record<(typeof ACTS)[number], ProposedAct[]> = {
    move: some.map((itemId) => ({
      opType: 'move_item',
      payload: { itemId, categoryIds: [kitchen] },
    })),
    gather: [
      { opType: 'file_cluster', payload: { ...newFendle, itemIds: others, unfileFromOthers } },
    ],
    gatherInKitchen: [
      { opType: 'file_cluster', payload: { ...intoKitchen, itemIds, unfileFromOthers } },
    ],
    unfile: [{ opType: 'unfile_items', payload: { itemIds: rest } }],
    merge: [
      {
        opType: 'merge_categories',
        payload: { sourceCategoryId: garden, targetCategoryId: kitchen },
      },
    ],
    reparent: [{ opType: 'reparent_category', payload: { categoryId: trips, parentId: kitchen } }],
    describe: [
      {
        opType: 'write_category_description',
        payload: { categoryId: kitchen, description: fendleKey },
      },
    ],
    remove: [{ opType: 'delete_category', payload: { categoryId: shed } }],
  }
  const proposed = acts.flatMap((kind) => all[kind])
  // Covers both ways of applying changes: "rebuild" runs as a background job, "fill" during the request.
  const source = unfileFromOthers ? 'rebuild' : 'fill'
  const set = { account, source, title: 'Test', acts: proposed } as const
  return (await librarian.proposeActs(set)) ?? ''
}

function fendlesOf({ db }: ServerContext, account: AccountId): string[] {
  return accountRows(db, account)
    .where(fendles, Sql`"deleted_at" IS NULL`)
    .map(({ name, parent_id, description }) => [name, parent_id, description].join())
}
