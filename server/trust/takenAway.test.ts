import { openTestLibrary, type TestLibrary } from '@fendles/client/database/testLibrary'
import { MAIN_QUEUE_SQL } from '@fendles/client/schema/uploadQueue'
import { changeNoteFendles } from '@fendles/client/writes/notes/fileNotes'
import type { FendleChange } from '@fendles/client/writes/notes/setNoteFendles'
import { undoFendleMove } from '@fendles/client/writes/notes/undoFendleMove'
import type { FendleId } from '@fendles/core/ids/recordId'
import type { Table } from '@fendles/core/schema/defineTable'
import { Sql } from '@fendles/core/schema/sql'
import { at } from '@fendles/core/values/at'
import type { OutboxOp } from '@fendles/core/wire/operations'
import * as fc from 'fast-check'
import { afterEach, expect, test, vi } from 'vitest'
import { createOperationRunner } from '../operations/createOperationRunner'
import { longMerges } from '../operations/merging/longMerges'
import { noteRights } from '../sharing/rights'
import { openSharers } from '../sharing/testSharers'
import { accountRows } from '../storage/accountRows'
import { startTestServer } from '../testServer'
import { openOfflineDevice } from './testOfflineDevice'

/** Tests the same few rounds each time. Use `FENDLES_TAKEN_AWAY_ROUNDS=1000` to look for rare faults. */
const { FENDLES_TAKEN_AWAY_ROUNDS: rounds } = process.env
const ROUNDS = rounds ? { numRuns: Number(rounds) } : { numRuns: 15, seed: 1 }

/** If an answer is lost, the server has applied the operations, but the device doesn't know. */
type Network = 'works' | 'lose answer' | 'lose request'

type Step = {
  onPhone: boolean
  /** Changes the note's fendles, or syncs while the network is in this state. */
  does: 'add' | 'remove' | 'move' | 'undo' | Network
  nth: number
}

const anyStep: fc.Arbitrary<Step> = fc.record({
  onPhone: fc.boolean(),
  does: fc.constantFrom(
    ...(['add', 'add', 'remove', 'remove', 'move', 'move', 'undo'] as const),
    ...(['works', 'works', 'lose answer', 'lose request'] as const),
  ),
  nth: fc.nat(4),
})

const onPhone = (does: Step['does'], nth = 0): Step => ({ onPhone: true, does, nth })
const onTablet = (does: Step['does'], nth = 0): Step => ({ onPhone: false, does, nth })

afterEach(() => void vi.useRealTimers())

const addedBy = ({ before, after }: FendleChange) => after.filter((id) => !before.includes(id))

test('a note never returns to people it was taken away from, and is on every fendle that a device chose', {
  timeout: 120_000 + ROUNDS.numRuns * 2000,
}, async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const server = await startTestServer()
  const { db } = server.context
  const { nora, elias } = await openSharers(server)
  const { userId } = nora
  const fendles: FendleId[] = []
  for (const name of ['Family', 'Trips', 'Diary', 'Work', 'Ideas']) {
    fendles.push(await nora.fendle(name))
  }
  const shared = fendles.slice(0, 2)
  for (const id of shared) {
    await nora.share({ kind: 'fendle', id }, elias)
    await elias.answer()
  }
  const stored = accountRows(db, userId)
  const answer = createOperationRunner(server.context)
  const libraries = await Promise.all([openTestLibrary({ userId }), openTestLibrary({ userId })])

  async function playRound(steps: Step[]) {
    const noteId = await nora.note('A bike for Elias', at(fendles, 0), at(fendles, 2))
    const canSee = () => noteRights(db, elias.userId, noteId) !== null
    const changes = new Map<string, FendleChange>()
    const results = new Map<string, string>()
    let takenAwayAt = ''
    let takenFrom: FendleId[] = []
    let clock = Date.now()
    let network: Network = 'works'

    function apply(op: OutboxOp) {
      const couldSee = canSee()
      const before = shared.filter((id) => nora.fendlesOf(noteId).includes(id))
      const result = answer(userId, op, longMerges(userId).merge)
      if (!results.has(op.opId)) expect(shared.filter((id) => isStillOn(op, id))).toEqual([])
      results.set(op.opId, result.result)
      if (couldSee && !canSee()) {
        takenAwayAt = op.clientUpdatedAt
        takenFrom = before
      }
      if (!couldSee && canSee()) {
        const change = changes.get(op.opId)
        expect(shared.some((id) => change && addedBy(change).includes(id))).toBe(true)
        expect(op.clientUpdatedAt > takenAwayAt).toBe(true)
        expect(takenFrom.filter((id) => isExpected(op, id))).toEqual([])
      }
      return result
    }
    /** Whether the note is still on a fendle that this operation took it off. It mustn't be, even if it was refused. */
    function isStillOn({ entity, payload }: OutboxOp, id: FendleId) {
      if (entity !== 'correction' || payload.field !== 'categories') return false
      const { oldValue, newValue } = payload
      return oldValue.includes(id) && !newValue.includes(id) && nora.fendlesOf(noteId).includes(id)
    }
    /** Whether the device thought that the note is on this fendle. */
    function isExpected({ entity, payload }: OutboxOp, id: FendleId) {
      if (entity !== 'correction' || payload.field !== 'categories') return false
      const { oldValue, newValue, expectedCategoryIds } = payload
      return expectedCategoryIds?.includes(id) || (oldValue.includes(id) && newValue.includes(id))
    }
    const theServer = {
      async push(ops: OutboxOp[]) {
        const answers = network === 'lose request' ? [] : ops.map(apply)
        if (network === 'works') return answers
        throw new TypeError('No network.')
      },
      rowsOf: (table: Table) => stored.where(table, Sql`TRUE`),
      restoreFendle: () => Promise.reject(new Error('No fendle is deleted here.')),
    }
    async function open(library: TestLibrary) {
      await library.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
      const device = openOfflineDevice(library, theServer, { userId, now: () => new Date(clock) })
      await device.exchange()
      return { ...device, moves: [] as FendleChange[] }
    }
    const [phone, tablet] = [await open(libraries[0]), await open(libraries[1])]

    async function act({ write, moves, exchange }: typeof phone, { does, nth }: Step) {
      const chosen = at(fendles, nth)
      switch (does) {
        case 'add':
        case 'remove':
        case 'move': {
          const choice = {
            added: does === 'remove' ? [] : [chosen],
            removed: fendles.filter((id) => (id === chosen ? does === 'remove' : does === 'move')),
          }
          const change = await write(changeNoteFendles, { noteId, ...choice })
          if (change) changes.set(change.opId, change)
          if (change) moves.push(change)
          return
        }
        case 'undo': {
          const last = moves.pop()
          const undo = last && (await write(undoFendleMove, last.opId))
          if (undo?.outcome !== 'compensating') return
          const { before, after } = last as FendleChange
          const opId = undo.undoOpId
          changes.set(opId, { noteId, opId, before: after, after: before })
          return
        }
        default:
          network = does
          await exchange().catch((error) => expect(error).toBeInstanceOf(TypeError))
          network = 'works'
      }
    }
    for (const step of steps) {
      clock += 1000
      vi.setSystemTime(clock)
      await act(step.onPhone ? phone : tablet, step)
    }
    for (const device of [phone, tablet, phone, tablet]) await device.exchange()

    const removed = [...changes.values()].flatMap(({ before, after }) =>
      before.filter((id) => !after.includes(id)),
    )
    const added = [...changes.values()]
      .filter(({ opId }) => results.get(opId) === 'applied')
      .flatMap(addedBy)
    // A device that takes the note away from Elias also takes it off fendles where another one has shown it to him.
    const taken = takenAwayAt ? shared : []
    const kept = added.filter((id) => ![...removed, ...taken].includes(id))
    expect(nora.fendlesOf(noteId)).toEqual(expect.arrayContaining(kept))
  }

  await fc.assert(fc.asyncProperty(fc.array(anyStep, { minLength: 3, maxLength: 14 }), playRound), {
    ...ROUNDS,
    examples: [
      [[onPhone('add', 3), onPhone('add', 4), onTablet('remove', 0), onTablet('works')]],
      [[onPhone('add', 3), onPhone('add', 4), onTablet('add', 1), onTablet('works')]],
      [[onTablet('add', 1), onPhone('remove', 0)]],
      [[onPhone('remove', 0), onPhone('works'), onTablet('add', 1)]],
      [[onPhone('remove', 2), onPhone('works'), onTablet('move', 3)]],
    ],
  })
  await Promise.all(libraries.map((library) => library.close()))
  await server.stop()
})
