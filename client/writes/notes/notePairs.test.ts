import { idFrom, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { readQueue } from '../../upload/readQueue'
import { runWrite, type Write } from '../runWrite'
import { clearNotePair, setNotePair, undoNotePair } from './notePairs'

const noteId = newId()
const otherNoteId = newId()
let db: TestLibrary
beforeEach(async () => {
  db = await openTestLibrary()
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args)

const pairs = () =>
  db.getAll(Sql`SELECT kind, deleted_at IS NOT NULL AS gone FROM note_pairs ORDER BY id`)

test('a link between two notes can be changed from either note, and each change undone', async () => {
  const linked = await write(setNotePair, { noteId, otherNoteId, kind: 'linked' })
  const fromOther = { noteId: otherNoteId, otherNoteId: noteId }
  const notRelated = await write(setNotePair, { ...fromOther, kind: 'not_related' })
  expect(await pairs()).toEqual([{ kind: 'not_related', gone: 0 }])
  await expect(write(undoNotePair, linked)).rejects.toThrow('This has changed since.')

  await write(undoNotePair, notRelated)
  expect(await write(clearNotePair, { ...fromOther, kind: 'not_related' })).toBeNull()
  const cleared = await write(clearNotePair, { ...fromOther, kind: 'linked' })
  expect(await pairs()).toEqual([{ kind: 'linked', gone: 1 }])
  if (cleared) await write(undoNotePair, cleared)
  await write(undoNotePair, linked)
  expect(await pairs()).toEqual([{ kind: 'linked', gone: 1 }])

  const { ops = [] } = (await readQueue(db, '')) ?? {}
  expect(ops.map(({ op: { op, payload } }) => [op, payload])).toEqual([
    ['upsert', { otherItemId: otherNoteId, kind: 'linked' }],
    ['upsert', { otherItemId: noteId, kind: 'not_related' }],
    ['upsert', { otherItemId: noteId, kind: 'linked' }],
    ['delete', { otherItemId: noteId, kind: 'linked' }],
    ['upsert', { otherItemId: noteId, kind: 'linked' }],
    ['delete', { otherItemId: otherNoteId, kind: 'linked' }],
  ])
})

test('a note can’t be linked with itself', async () => {
  const itself = { noteId, otherNoteId: idFrom(noteId.toUpperCase()), kind: 'linked' } as const
  await expect(write(setNotePair, itself)).rejects.toThrow('can’t be linked with itself')
})
