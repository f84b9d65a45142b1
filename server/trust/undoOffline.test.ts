import { waitForQueue } from '@fendles/client/database/waitForQueue'
import { deletedFendlesRead } from '@fendles/client/reads/fendles/fendleDeletes'
import { readOnce } from '@fendles/client/reads/makeRead'
import { createFendle } from '@fendles/client/writes/fendles/createFendle'
import { deleteFendle } from '@fendles/client/writes/fendles/deleteFendle'
import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { restoreDeletedFendle } from '@fendles/client/writes/fendles/restoreDeletedFendle'
import { changeNoteText } from '@fendles/client/writes/note-document/changeNoteText'
import { deleteNotes, restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { type FendleChange, setNoteFendles } from '@fendles/client/writes/notes/setNoteFendles'
import { undoFendleChanges } from '@fendles/client/writes/notes/undoFendleMove'
import {
  type DeletedThing,
  deleteSavedThing,
  restoreSavedThing,
} from '@fendles/client/writes/things/deleteSavedThing'
import { savePlace } from '@fendles/client/writes/things/places'
import { type FreeId, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import * as fc from 'fast-check'
import { expect, test, vi } from 'vitest'
import { openTestDevice, type TestDevice } from '../testDevice'
import { startTestServer } from '../testServer'

/** Tests the same few random series of steps, or many new ones with `FENDLES_UNDO_ROUNDS=200`. */
const { FENDLES_UNDO_ROUNDS: rounds } = process.env
const ROUNDS = rounds ? { numRuns: Number(rounds) } : { numRuns: 8, seed: 1 }
const TEST_TIMEOUT_MS = 120_000 + ROUNDS.numRuns * 20_000

const ACTIONS = [
  ...(['deleteFendle', 'restoreFendle', 'deleteNote', 'restoreNote'] as const),
  ...(['deletePlace', 'restorePlace', 'moveNote', 'undoMove', 'write', 'sync'] as const),
]

type Step = { onPhone: boolean; does: (typeof ACTIONS)[number]; nth: number }

const anyStep: fc.Arbitrary<Step> = fc.record({
  onPhone: fc.boolean(),
  does: fc.constantFrom(...ACTIONS, 'sync'),
  nth: fc.nat(5),
})

const onPhone = (...actions: Step['does'][]): Step[] =>
  actions.map((does) => ({ onPhone: true, does, nth: 0 }))

/** Always tested: a fendle and its note or place are deleted, and both are restored. */
const EXAMPLES: [Step[]][] = [
  [onPhone('deleteFendle', 'deleteNote', 'sync', 'restoreFendle', 'restoreNote')],
  [onPhone('deleteFendle', 'deletePlace', 'sync', 'restoreFendle', 'restorePlace')],
]

test('two devices match the server after deleting, restoring and undoing things offline', {
  timeout: TEST_TIMEOUT_MS,
}, async () => {
  const server = await startTestServer()
  let round = 0

  async function playRound(steps: Step[]) {
    round++
    const anna = await server.person(`anna-${round}`)
    const open = (name: string) => openTestDevice(server, anna, `${name}-${round}`)
    const [phone, tablet] = [await open('phone'), await open('tablet')]
    const undos = new Map([phone, tablet].map((device) => [device, noUndos()]))

    const restoreOnServer: Parameters<typeof restoreDeletedFendle>[2] = async (fendleId, body) => {
      const answer = await anna.ask(paths.fendle.restore(fendleId), { method: 'POST', body })
      if (!answer.ok) throw new FendleRuleError(await answer.text())
    }
    async function act(device: TestDevice, does: Step['does'], nth: number): Promise<void> {
      const { db, write } = device
      const { places, moves } = undos.get(device) ?? noUndos()
      const one = async (sql: Sql) => {
        const found = await db.getAll<{ id: FreeId }>(Sql`${sql} ORDER BY id`)
        return found[nth % found.length]?.id
      }
      const fendle = await one(
        Sql`SELECT id FROM categories WHERE deleted_at IS NULL AND name != 'Inbox'`,
      )
      if (does === 'deleteFendle' && fendle) await write(deleteFendle, fendle)
      if (does === 'restoreFendle') {
        const deleted = await readOnce(db, deletedFendlesRead())
        const gone = deleted[nth % deleted.length]
        const send = (opIds: string[]) => waitForQueue(db, opIds)
        if (gone) await restoreDeletedFendle({ db, write, send }, gone.id, restoreOnServer)
      }
      const note = await one(Sql`SELECT id FROM items WHERE deleted_at IS NULL`)
      const goneNote = await one(Sql`SELECT id FROM items WHERE deleted_at IS NOT NULL`)
      if (does === 'deleteNote' && note) await write(deleteNotes, [note])
      if (does === 'write' && note) {
        const stored = await db.get<{ content: string }>(
          Sql`SELECT content FROM items WHERE id = ?`,
          [note],
        )
        const content = `${stored?.content} again`
        await write(changeNoteText, { noteId: note, content })
      }
      if (does === 'restoreNote' && goneNote) await write(restoreNotes, [goneNote])
      const place = await one(
        Sql`SELECT id FROM entities WHERE deleted_at IS NULL AND kind = 'place'`,
      )
      if (does === 'deletePlace' && place) places.push(await write(deleteSavedThing, place))
      const gonePlace = does === 'restorePlace' && places.pop()
      if (gonePlace) await write(restoreSavedThing, gonePlace)
      if (does === 'moveNote' && note && fendle) {
        const change = await write(setNoteFendles, { noteId: note, fendles: [fendle] })
        if (change) moves.push(change)
      }
      if (does === 'undoMove') await write(undoFendleChanges, moves.splice(-1))
    }
    async function sync(): Promise<void> {
      for (const device of [phone, tablet, phone]) {
        device.connect()
        await expect.poll(device.unsent).toEqual([])
        await device.disconnect()
      }
    }

    for (const device of [phone, tablet]) {
      device.connect()
      await device.db.powersync.waitForFirstSync()
    }
    const fendles = [newId(), newId(), newId()]
    for (const [index, id] of fendles.entries()) {
      const parentId = index === 2 ? (fendles[0] ?? null) : null
      await phone.write(createFendle, { id, name: `Fendle ${index}`, parentId })
      await phone.write(makeNote, { content: `Note ${index}`, fendles: [id] })
      await phone.write(savePlace, { name: `Place ${index}`, fendles: [id] })
    }
    await expect.poll(phone.unsent).toEqual([])
    await expect
      .poll(() => tablet.db.getAll(Sql`SELECT 1 FROM entities WHERE kind = 'place'`))
      .toHaveLength(3)
    for (const device of [phone, tablet]) await device.disconnect()

    for (const { onPhone, does, nth } of steps) {
      if (does === 'sync') await sync()
      else {
        await act(onPhone ? phone : tablet, does, nth).catch((error) => {
          if (!(error instanceof FendleRuleError)) throw error
        })
      }
    }
    await sync()
    const fresh = await open('fresh')
    for (const device of [phone, tablet, fresh]) device.connect()
    await fresh.db.powersync.waitForFirstSync()
    const compare = async () => {
      for (const device of [phone, tablet])
        expect(await rowsShownOn(device)).toEqual(await rowsShownOn(fresh))
    }
    await vi.waitFor(compare, { timeout: 60_000, interval: 100 })
    for (const device of [phone, tablet, fresh]) await device.close()
  }

  const manySteps = fc.array(anyStep, { minLength: 4, maxLength: 14 })
  await fc.assert(fc.asyncProperty(manySteps, playRound), {
    ...ROUNDS,
    examples: EXAMPLES,
    endOnFailure: true,
  })
  await server.stop()
})

function noUndos(): { places: DeletedThing[]; moves: FendleChange[] } {
  return { places: [], moves: [] }
}

/**
 * Ignores the text of deleted notes. A device that typed in a note before deleting it only receives what others typed
 * there once the note is restored.
 */
async function rowsShownOn(device: TestDevice) {
  const { items = [], ...others } = await device.rows()
  const notes = items.map(({ content, ...note }) => ({
    ...note,
    content: note.deleted_at === null ? content : null,
  }))
  return { ...others, notes }
}
