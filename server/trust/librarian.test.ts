import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { noteRow } from '@fendles/client/database/testRows'
import { type AccountId, type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { at } from '@fendles/core/values/at'
import { agentRunSchema } from '@fendles/core/wire/agentRuns'
import { paths } from '@fendles/core/wire/paths'
import { pushResponseSchema } from '@fendles/core/wire/push'
import * as fc from 'fast-check'
import { expect, onTestFinished, test } from 'vitest'
import { z } from 'zod'
import { openContext, type ServerContext } from '../context'
import type { ProposedAct } from '../librarian/acts/proposedAct'
import { inboxIdOf } from '../operations/fendleDeletion'
import { createFendle } from '../operations/fendleOperations'
import { fendlesOfNote, fileNote } from '../operations/noteFilings'
import { readSettings } from '../settings'
import { accountRows } from '../storage/accountRows'
import { signUpInFolder, startServerProcess } from './testServerProcess'

/** Always the same few rounds. `FENDLES_LIBRARIAN_ROUNDS=200` looks for what happens once in a while. */
const { FENDLES_LIBRARIAN_ROUNDS: rounds } = process.env
const ROUNDS = rounds ? { numRuns: Number(rounds) } : { numRuns: 3, seed: 7 }

const NOTES = 400
/** So many of them go with one act: the server is to be killed in the middle of it. */
const MOST_IN_ACT = 150
const DEEDS = 12

const ACTS = [
  ...(['move', 'gather', 'gatherThere', 'unfile'] as const),
  ...(['merge', 'reparent', 'describe', 'remove'] as const),
]

const anyRound = fc.record({
  acts: fc.uniqueArray(fc.constantFrom(...ACTS), { minLength: 3 }),
  firstNote: fc.nat(NOTES - MOST_IN_ACT),
  unfileFromOthers: fc.boolean(),
  /** Once while the set is applied, and once while it is put back. */
  killAfterMs: fc.tuple(fc.nat(200), fc.nat(200)),
  isPutBack: fc.boolean(),
  deeds: fc.array(
    fc.record({
      does: fc.constantFrom('move', 'file', 'delete'),
      note: fc.nat(NOTES / 2 - 1),
      toTrips: fc.boolean(),
    }),
    { minLength: 4 * DEEDS, maxLength: 4 * DEEDS },
  ),
})

type Round = ReturnType<typeof anyRound.generate>['value']

/** Where the person last put a note: there alone, or there as well. */
type Choice = { fendleId: FendleId; isOnly: boolean }

test('whatever is applied and put back, notes end where the person put them', {
  timeout: 60_000 + ROUNDS.numRuns * 60_000,
}, async () => {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-librarian-'))
  const { userId, headers } = await signUpInFolder(folder)
  /** Looks into the library while no server runs. */
  function inFolder<Result>(look: (context: ServerContext) => Result): Result {
    const context = openContext({ ...readSettings({}), dataFolder: folder })
    const result = look(context)
    context.db.close()
    return result
  }
  const library = inFolder((context) => fillLibrary(context, userId))
  const { noteIds, home, trips, choices } = library
  const fendlesBefore = inFolder((context) => fendlesOf(context, userId))

  let server = await startServerProcess(folder)
  const port = Number(new URL(server.url).port)
  onTestFinished(async () => {
    await server.kill()
    await rm(folder, { recursive: true })
  })
  async function startAgain(whileStopped?: () => void): Promise<void> {
    await server.kill()
    whileStopped?.()
    server = await startServerProcess(folder, port)
  }

  const post = (path: string, body: object) =>
    ask(path, { method: 'POST', body: JSON.stringify(body) })

  /** Asks until there is an answer, as devices do. */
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

  /** Each of the two devices has notes of its own, so it knows what the person chose last. */
  async function useDevice(nth: 0 | 1, deeds: Round['deeds']): Promise<void> {
    for (const { does, note, toTrips } of deeds) {
      const noteId = at(noteIds, 2 * note + nth)
      const fendleId = toTrips ? trips : home
      const stamp = { opId: newId(), entityId: noteId, clientUpdatedAt: new Date().toISOString() }
      const move = { field: 'categories', itemId: noteId, itemContent: '', oldValue: [] }
      const op = {
        move: { entity: 'correction', op: 'upsert', payload: { ...move, newValue: [fendleId] } },
        file: { entity: 'item_category', op: 'upsert', payload: { categoryId: fendleId } },
        delete: { entity: 'item', op: 'delete', payload: {} },
      }[does]
      const answer = await post(paths.sync.push, { ops: [{ ...stamp, ...op }] })
      expect(pushResponseSchema.parse(answer).results).toMatchObject([{ result: 'applied' }])
      if (does !== 'delete') choices.set(noteId, { fendleId, isOnly: does === 'move' })
    }
  }

  /** Large sets go on after the answer. */
  async function decide(path: string): Promise<void> {
    const { runId } = z.object({ runId: z.string().optional() }).parse(await post(path, {}))
    const hasEnded = async () =>
      !runId || Boolean(agentRunSchema.parse(await ask(paths.librarian.run(runId))).finishedAt)
    while (!(await hasEnded())) await sleep(50)
  }

  /** Everything at once: the request, two devices, and the end of the server. */
  async function amidTrouble(path: string, killAfterMs: number, deeds: Round['deeds']) {
    const kill = async () => {
      await sleep(killAfterMs)
      await startAgain()
    }
    const devices = [useDevice(0, deeds.slice(0, DEEDS)), useDevice(1, deeds.slice(DEEDS))]
    await Promise.all([decide(path), kill(), ...devices])
  }

  const applied: string[] = []
  for (const round of await fc.sample(anyRound, ROUNDS)) {
    let id = ''
    await startAgain(() => {
      id = inFolder((context) => propose(context, userId, library, round))
    })
    const { applyChangeSet, undoChangeSet } = paths.librarian
    const [firstDeeds, lastDeeds] = [round.deeds.slice(0, 2 * DEEDS), round.deeds.slice(2 * DEEDS)]
    await amidTrouble(applyChangeSet(id), round.killAfterMs[0], firstDeeds)
    if (round.isPutBack) await amidTrouble(undoChangeSet(id), round.killAfterMs[1], lastDeeds)
    else applied.push(id)
  }
  for (const id of applied.toReversed()) await decide(paths.librarian.undoChangeSet(id))
  await server.kill()

  inFolder((context) => {
    const rows = accountRows(context.db, userId)
    const wrong = [...choices].filter(([noteId, { fendleId, isOnly }]) => {
      const places = fendlesOfNote({ rows }, noteId)
      return !places.includes(fendleId) || (isOnly && places.length > 1)
    })
    expect(wrong).toEqual([])
    // A new fendle stays where the person kept one of its notes.
    expect(fendlesOf(context, userId)).toEqual(expect.arrayContaining(fendlesBefore))
  })
})

/** Notes on some fendles and in the Inbox. The person only ever files them on Home and Trips. */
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
  const on = [garden, make('Beds', garden), kitchen, home, inboxIdOf(rows) ?? home]
  const noteIds = Array.from({ length: NOTES }, (): NoteId => newId())
  const choices = new Map<NoteId, Choice>()
  for (const [index, id] of noteIds.entries()) {
    const fendleId = at(on, index % on.length)
    rows.insert(notes, noteRow({ id, user_id: account, content: `Note ${index}` }))
    fileNote(context, { noteId: id, fendleId, by: index % 2 ? 'user' : 'llm' })
    choices.set(id, { fendleId, isOnly: true })
  }
  return { noteIds, choices, garden, kitchen, home, trips, shed }
}

type Library = ReturnType<typeof fillLibrary>

function propose(
  { librarian }: ServerContext,
  account: AccountId,
  { noteIds, garden, kitchen, shed, trips }: Library,
  { acts, firstNote, unfileFromOthers }: Round,
): string {
  const itemIds = noteIds.slice(firstNote, firstNote + MOST_IN_ACT)
  const third = MOST_IN_ACT / 3
  const parts = [itemIds.slice(0, third), itemIds.slice(third, 2 * third), itemIds.slice(2 * third)]
  const [some = [], others = [], rest = []] = parts
  const fendleKey: FendleId = newId()
  const made = { fendleKey, name: `New ${fendleKey}`, description: null }
  const there = { filesIntoExisting: true, existingCategoryId: kitchen } as const
  const all: Record<(typeof ACTS)[number], ProposedAct[]> = {
    move: some.map((itemId) => ({
      opType: 'move_item',
      payload: { itemId, categoryIds: [kitchen] },
    })),
    gather: [{ opType: 'file_cluster', payload: { ...made, itemIds: others, unfileFromOthers } }],
    gatherThere: [{ opType: 'file_cluster', payload: { ...there, itemIds, unfileFromOthers } }],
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
  // A new shape is worked on after the answer, other small sets before it.
  const source = unfileFromOthers ? 'rebuild' : 'fill'
  const set = { account, source, title: 'Test', acts: proposed } as const
  return librarian.proposeActs(set) ?? ''
}

function fendlesOf({ db }: ServerContext, account: AccountId): string[] {
  return accountRows(db, account)
    .where(fendles, '"deleted_at" IS NULL')
    .map(({ name, parent_id, description }) => [name, parent_id, description].join())
}
