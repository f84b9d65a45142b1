import { MAX_UNDO_OFFER_MS } from '@fendles/core/limits/limits'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { readOnce } from '../../reads/makeRead'
import { sharedNotesRead } from '../../reads/sharing/sharedNotes'
import { addTestShares, fendle, MARTA, nameOf, note, TOM } from '../../reads/sharing/testShares'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import { runWrite } from '../runWrite'
import { moveSharedNote, removeMemberNote, restoreMemberNote } from './membersNotes'

let db: TestLibrary
const options = { userId: TEST_USER }

beforeEach(async () => {
  db = await openTestLibrary()
  await addTestShares(db)
})
afterEach(() => db.close())

async function notesOn(fendleId: string): Promise<string[]> {
  const scope = { fendleId: fendle(fendleId), onlyHere: true }
  const rows = await readOnce(db, sharedNotesRead({ kind: 'fendle', scope }, 50))
  return rows.map(({ id }) => nameOf(id)).sort()
}

async function queued(): Promise<object[]> {
  const ops = await db.getAll<{ payload: string }>(
    Sql`SELECT entity, op, payload FROM ${MAIN_OPS_SQL}`,
  )
  return ops.map((op) => ({ ...op, payload: JSON.parse(op.payload) }))
}

const move = (noteId: string, from: string, to: string) =>
  runWrite(
    db,
    moveSharedNote,
    [{ noteId: note(noteId), from: fendle(from), to: fendle(to) }],
    options,
  )

test('moves a note to another fendle of the same share', async () => {
  await move('peas', 'garden', 'roses')
  expect([await notesOn('garden'), await notesOn('roses')]).toEqual([[], ['peas', 'thorns']])
  const payload = { oldValue: [fendle('garden')], newValue: [fendle('roses')], itemContent: '' }
  expect(await queued()).toMatchObject([{ entity: 'correction', payload }])
  await move('hut', 'trips', 'alps')
  expect(await notesOn('alps')).toEqual(['hut'])
})

const SAME_SHARE = 'A note can only be moved to another fendle of the same share.'

test.each([
  ['a note that isn’t on the fendle', 'letter', 'garden', 'roses', 'is not on that fendle.'],
  ['a note from another owner’s fendle to the person’s own', 'peas', 'garden', 'trips', SAME_SHARE],
  ['a note from the person’s own fendle to another owner’s', 'hut', 'trips', 'garden', SAME_SHARE],
  ['the person’s own note', 'tickets', 'alps', 'trips', "person's own: move it with fileNotes."],
])('refuses to move %s', async (_, id, from, to, message) => {
  await expect(move(id, from, to)).rejects.toThrow(message)
  expect(await queued()).toEqual([])
})

test('the owner of a fendle can remove a member’s note and put it back', async () => {
  const hut = { noteId: note('hut'), fendleId: fendle('trips') }
  await runWrite(db, removeMemberNote, [hut], options)
  expect(await notesOn('trips')).toEqual([])
  const takenAt = Date.now()
  const putBack = (taken = {}) =>
    runWrite(db, restoreMemberNote, [{ ...hut, writerId: TOM, takenAt, ...taken }], options)
  expect(await putBack({ takenAt: takenAt - MAX_UNDO_OFFER_MS - 1000 })).toBe('late')
  expect(await putBack({ writerId: MARTA })).toBe('writerGone')
  expect(await notesOn('trips')).toEqual([])
  expect(await putBack()).toBeNull()
  expect(await notesOn('trips')).toEqual(['hut'])
  expect(await queued()).toMatchObject([{ op: 'delete' }, { op: 'upsert' }])

  const others = { noteId: note('peas'), fendleId: fendle('garden') }
  const refusal = 'Only the owner of a fendle, or the person who saved a note'
  await expect(runWrite(db, removeMemberNote, [others], options)).rejects.toThrow(refusal)
})
