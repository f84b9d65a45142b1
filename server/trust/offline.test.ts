import { openTestLibrary } from '@fendles/client/database/testLibrary'
import {
  fendleRow,
  filingRow,
  noteRow,
  thingFilingRow,
  thingRow,
} from '@fendles/client/database/testRows'
import { MAIN_QUEUE_SQL } from '@fendles/client/schema/uploadQueue'
import { EventRuleError } from '@fendles/client/writes/events/eventRuleError'
import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type FendleId, newId } from '@fendles/core/ids/recordId'
import {
  fendles,
  noteFilings,
  smart_fendles,
  thingFilings,
} from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { paths } from '@fendles/core/wire/paths'
import { THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import * as fc from 'fast-check'
import { afterEach, expect, test, vi } from 'vitest'
import { createOperationRunner } from '../operations/createOperationRunner'
import { inboxIdOf } from '../operations/fendleDeletion'
import { longMerges } from '../operations/merging/longMerges'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { startTestServer } from '../testServer'
import {
  type Action,
  changedSince,
  findUnintendedResults,
  readShown,
  writesBetween,
} from './testMeaning'
import {
  type OfflineDevice,
  openOfflineDevice,
  SYNCED_TABLES,
  type Undo,
} from './testOfflineDevice'

/** Tests the same few rounds each time. Use `FENDLES_APART_ROUNDS=1000` to look for rare faults. */
const { FENDLES_APART_ROUNDS: rounds } = process.env
const ROUNDS = rounds ? { numRuns: Number(rounds) } : { numRuns: 60, seed: 1 }
const TEST_TIMEOUT_MS = 120_000 + ROUNDS.numRuns * 5000

const HOUR_MS = 60 * 60 * 1000

type ActionName = keyof OfflineDevice['actions']

const ACTIONS: ActionName[] = [
  ...(['renameFendle', 'moveFendle', 'deleteFendle', 'restoreFendle'] as const),
  ...(['changeSmartFendle', 'turnIntoTask'] as const),
  ...(['moveNote', 'alsoPutNoteOn', 'deleteNote'] as const),
  ...(['renamePlace', 'markPlaceVisited', 'setPhoneNumber'] as const),
  ...(['alsoPutPlaceOn', 'deletePlace'] as const),
  ...(['renameEvent', 'moveEventToFendle', 'setEventPlace', 'deleteEvent'] as const),
]

type Step = {
  onPhone: boolean
  /** "undo" reverses what this device did last. */
  does: ActionName | 'exchange' | 'undo'
  nth: number
  to: number
  /** Whether the step is undone before anything else happens. */
  isTakenBack: boolean
}

const anyStep: fc.Arbitrary<Step> = fc.record({
  onPhone: fc.boolean(),
  does: fc.constantFrom(
    ...ACTIONS,
    ...(['exchange', 'exchange', 'exchange', 'undo', 'undo'] as const),
  ),
  nth: fc.nat(2),
  to: fc.nat(2),
  isTakenBack: fc.constantFrom(...Array(7).fill(false), true),
})

type Round = { steps: Step[]; hoursAhead: number }

const anyRound: fc.Arbitrary<Round> = fc.record({
  steps: fc.array(anyStep, { minLength: 3, maxLength: 14 }),
  /** How far the tablet's clock is off. */
  hoursAhead: fc.constantFrom(0, 0, 0, 5, -5, 50),
})

const onPhone = (does: Step['does'], nth = 0, to = 0): Step => {
  return { onPhone: true, does, nth, to, isTakenBack: false }
}
const onTablet = (...step: Parameters<typeof onPhone>): Step => {
  return { ...onPhone(...step), onPhone: false }
}

const FAILED_BEFORE: Record<string, Step[]> = {
  'a note is moved off a fendle that another device deletes': [
    onTablet('moveNote', 0, 1),
    onPhone('deleteFendle', 0),
    onPhone('exchange'),
  ],
  'a fendle is restored after its note was moved to another fendle': [
    onPhone('deleteFendle', 0),
    onPhone('moveNote', 0, 0),
    onPhone('restoreFendle'),
  ],
  'each device adds the same note to a different fendle': [
    onPhone('alsoPutNoteOn', 0, 1),
    onTablet('alsoPutNoteOn', 0, 2),
  ],
  'a note is added to a fendle and then moved to a third one, before either is sent': [
    onPhone('alsoPutNoteOn', 0, 1),
    onPhone('moveNote', 0, 2),
  ],
  'a note is moved and then deleted, and is restored after both were sent': [
    onPhone('moveNote', 0, 1),
    onPhone('deleteNote', 0),
    onPhone('exchange'),
    onPhone('undo'),
  ],
  'a note is on two fendles, and each device deletes one of them': [
    onPhone('alsoPutNoteOn', 0, 1),
    onPhone('exchange'),
    onTablet('exchange'),
    onPhone('deleteFendle', 0),
    onTablet('deleteFendle', 1),
  ],
  'a place is deleted on one device and then renamed on the other, which syncs first': [
    onPhone('deletePlace', 0),
    onTablet('renamePlace', 0),
    onTablet('exchange'),
  ],
  'a deleted place is restored after its event was given another place': [
    onPhone('deletePlace', 0),
    onTablet('setEventPlace', 0, 1),
    onTablet('exchange'),
    onPhone('exchange'),
    onPhone('undo'),
  ],
  'a device undoes its new name for a fendle after the other device has renamed it again': [
    onPhone('renameFendle'),
    onPhone('exchange'),
    onTablet('exchange'),
    onTablet('renameFendle'),
    onTablet('exchange'),
    onPhone('exchange'),
    onPhone('undo'),
  ],
  'a fendle is restored after its event was moved to another fendle': [
    onPhone('deleteFendle', 0),
    onPhone('exchange'),
    onPhone('moveEventToFendle', 0, 0),
    onPhone('restoreFendle'),
  ],
  'a device undoes an event’s move after the other device has deleted the old fendle': [
    onPhone('moveEventToFendle', 0, 1),
    onPhone('exchange'),
    onTablet('exchange'),
    onTablet('deleteFendle', 0),
    onTablet('exchange'),
    onPhone('exchange'),
    onPhone('undo'),
  ],
  'one device moves an event while the other deletes and restores it': [
    onPhone('moveEventToFendle', 0, 1),
    onTablet('deleteEvent', 0),
    onTablet('exchange'),
    onPhone('exchange'),
    onTablet('undo'),
  ],
  'each device gives the same place a different phone number': [
    onPhone('setPhoneNumber', 0),
    onTablet('setPhoneNumber', 0),
  ],
  'a place is deleted on the device whose clock is slow': [
    onPhone('renamePlace', 0),
    onPhone('exchange'),
    onTablet('exchange'),
    onTablet('deletePlace', 0),
  ],
}

afterEach(() => void vi.useRealTimers())

test('ends with what the person intended after two devices changed the same library offline', {
  timeout: TEST_TIMEOUT_MS,
}, async () => {
  // The server uses the test's clock too. If it gave a row a time in the future, a device would
  // date its deletion of that row even later, and the deletion could win over later changes.
  vi.useFakeTimers({ toFake: ['Date'] })
  const server = await startTestServer()
  const anna = await server.person('anna')
  const { userId } = anna
  const answer = createOperationRunner(server.context)
  const stored = accountRows(server.context.db, userId)
  const libraries = await Promise.all([openTestLibrary({ userId }), openTestLibrary({ userId })])
  const results = new Map<string, string>()
  let hasRestored = false
  const theServer = {
    async push(ops: OutboxOp[]) {
      const answers = ops.map((op) => answer(userId, op, longMerges(userId).merge))
      for (const [index, { opId, result, code }] of answers.entries()) {
        // Moving a fendle also numbers its siblings again, and deleting one moves those inside it up. That fails for
        // fendles that are already gone or elsewhere.
        const { onlyIfIn, ...payload } = { onlyIfIn: undefined, ...ops[index]?.payload }
        const isForOthers = onlyIfIn !== undefined || Object.keys(payload).join() === 'sortOrder'
        results.set(opId, isForOthers ? 'applied' : (code ?? result))
      }
      return answers
    },
    rowsOf: (table: (typeof SYNCED_TABLES)[number]) => stored.where(table, Sql`TRUE`),
    async restoreFendle(fendleId: FendleId, body: object) {
      hasRestored = true
      const answer = await anna.ask(paths.fendle.restore(fendleId), { method: 'POST', body })
      if (!answer.ok) throw new FendleRuleError(await answer.text())
    },
  }

  async function playRound({ steps, hoursAhead }: Round) {
    fillLibrary(stored)
    let clock = Date.now()
    const open = async (db: (typeof libraries)[number], ahead: number) => {
      await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
      await db.execute(Sql`DELETE FROM fendle_delete_receipts`)
      const now = () => new Date(clock + ahead * HOUR_MS)
      const device = openOfflineDevice(db, theServer, { userId, now })
      await device.exchange()
      return { ...device, seen: new Set<Action>(), undos: [] as { action: Action; undo: Undo }[] }
    }
    const [phoneLibrary, tabletLibrary] = libraries
    const phone = await open(phoneLibrary, 0)
    const tablet = await open(tabletLibrary, hoursAhead)
    const first = await readShown(phone.db)
    const onServer = new Set<Action>()

    const actions: Action[] = []
    async function exchange(device: typeof phone) {
      await device.exchange()
      for (const action of device.seen) onServer.add(action)
      for (const action of onServer) device.seen.add(action)
    }
    async function act(
      device: typeof phone,
      { does, ...target }: Pick<Step, 'does' | 'nth' | 'to'>,
    ) {
      clock += 1000
      vi.setSystemTime(clock)
      if (does === 'exchange') return exchange(device)
      const before = await readShown(device.db)
      const unsentBefore = await device.unsent()
      const word = `Word${actions.length}`
      const undone = does === 'undo' ? device.undos.pop() : undefined
      const undo = await (does === 'undo'
        ? undone?.undo().then(() => null)
        : device.actions[does]({ ...target, word })
      )?.catch((error) => {
        if (!(error instanceof FendleRuleError || error instanceof EventRuleError)) throw error
      })
      const unsent = await device.unsent()
      const opIds = unsent.filter((id) => !unsentBefore.includes(id))
      const writes = writesBetween(before, await readShown(device.db))
      const action: Action = {
        does,
        word,
        madeAt: clock,
        writes,
        opIds,
        seen: new Set(device.seen),
      }
      if (undo) device.undos.push({ action, undo })
      if (undone) expect(changedSince(undone.action, { before, writes })).toEqual([])
      // If an undo removes an action's unsent operations from the queue, neither the action nor
      // the undo counts.
      const withdrawn = unsentBefore.filter((id) => !unsent.includes(id) && !results.has(id))
      const neverDone = actions.filter((other) => other.opIds.some((id) => withdrawn.includes(id)))
      for (const other of neverDone) other.writes.clear()
      if (neverDone.length === 0 || opIds.length > 0) actions.push(action)
      device.seen.add(action)
      // The server has already restored the fendle, so the device downloads it immediately.
      if (hasRestored) await exchange(device)
      hasRestored = false
    }
    for (const { onPhone, isTakenBack, ...step } of steps) {
      const device = onPhone ? phone : tablet
      const rows = await device.liveRows()
      const undos = device.undos.length
      await act(device, step)
      if (!isTakenBack || device.undos.length <= undos) continue
      await act(device, { ...step, does: 'undo' })
      expect(await device.liveRows()).toEqual(rows)
    }
    for (const device of [phone, tablet, phone, tablet]) await exchange(device)

    const last = await readShown(phone.db)
    expect(await readShown(tablet.db)).toEqual(last)
    const isRefused = ({ opIds }: Action) =>
      opIds.some((opId) => !['applied', undefined].includes(results.get(opId)))
    const refused = await Promise.all(
      libraries.map((db) => db.getAll(Sql`SELECT payload FROM refused_writes`)),
    )
    const refusedPhoneNumbers = actions.filter(
      ({ does, opIds }) =>
        does === 'setPhoneNumber' && opIds.some((opId) => results.get(opId) === THING_CHANGED_CODE),
    )
    // The device keeps refused phone numbers for the person.
    for (const { word } of refusedPhoneNumbers) expect(JSON.stringify(refused)).toContain(word)
    const haveRightClocks = hoursAhead === 0
    expect(findUnintendedResults({ first, last, actions, isRefused, haveRightClocks })).toEqual([])
  }

  await fc.assert(fc.asyncProperty(anyRound, playRound), {
    ...ROUNDS,
    examples: Object.values(FAILED_BEFORE).flatMap((steps) =>
      [0, -5].map((hoursAhead): [Round] => [{ steps, hoursAhead }]),
    ),
  })
  await Promise.all(libraries.map((db) => db.close()))
  await server.stop()
})

/** Replaces the library with a smart fendle, three products, and three fendles with a note, a place and an event each. */
function fillLibrary(stored: AccountRows): void {
  const user_id = stored.account
  for (const table of SYNCED_TABLES) {
    const rows = stored.where(table, Sql`"id" IS NOT ?`, inboxIdOf(stored))
    for (const { id } of rows) stored.remove(table, String(id))
  }
  for (const nth of ['0', '1', '2']) {
    const [fendle, note, place, event] = [newId(), newId(), newId(), newId()]
    stored.insert(
      fendles,
      fendleRow({ id: fendle, name: `Fendle ${nth}`, user_id, sort_order: Number(nth) }),
    )
    stored.insert(notes, noteRow({ id: note, user_id }))
    stored.insert(noteFilings, filingRow(note, fendle, { assigned_by: 'user' }))
    const byPerson = { created_by: 'user', name_status: 'corrected' }
    stored.insert(things, thingRow({ id: place, kind: 'place', name: `Place ${nth}`, ...byPerson }))
    const atPlace = {
      ...byPerson,
      starts_at: '2026-05-01T18:00:00.000000Z',
      venue_entity_id: place,
    }
    stored.insert(things, thingRow({ id: event, kind: 'event', name: `Event ${nth}`, ...atPlace }))
    const soap = { name: `Soap ${nth}`, normalized_name: `soap ${nth}` }
    stored.insert(things, thingRow({ id: newId(), kind: 'product', ...soap, ...byPerson }))
    for (const thing of [place, event]) stored.insert(thingFilings, thingFilingRow(thing, fendle))
  }
  const now = isoNow()
  const times = { client_updated_at: now, created_at: now, updated_at: now }
  const smart = { id: newId(), user_id, name: 'Later', filters: '{"text":"later"}' }
  stored.insert(smart_fendles, { ...smart, ...times })
}
