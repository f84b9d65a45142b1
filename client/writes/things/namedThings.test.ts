import { newId } from '@fendles/core/ids/recordId'
import { named_things, thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, linkRow, rowTimes } from '../../database/testRows'
import { readQueue } from '../../upload/readQueue'
import { runWrite, type Write } from '../runWrite'
import {
  judgeNamedThing,
  removeNamedThing,
  saveNamedThingAsNote,
  undoNamedThingChange,
  undoRemoveNamedThing,
} from './namedThings'
import { removeThingFromNote, undoRemoveThingFromNote } from './removeThingFromNote'

const [namedThingId, noteId, thingId] = [newId(), newId(), newId()]
const url = 'https://a.example/film'
let db: TestLibrary

beforeEach(async () => {
  db = await openTestLibrary()
  const match = { url: ` ${url}`, title: 'Solaris' }
  const named = { id: namedThingId, item_id: noteId, entity_id: thingId, match, ...rowTimes }
  await addRows(db, named_things, [{ ...named, said_as: 'Solaris', status: 'possible' }])
  await addRows(db, thingLinks, [linkRow(noteId, thingId)])
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

const readDecision = () =>
  db.get(Sql`SELECT verdict, verdict_url AS url, rejected_urls AS rejected, decided_by AS by,
    (SELECT count(*) FROM item_entities WHERE deleted_at IS NULL) AS links FROM named_things`)

async function queued() {
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  return ops.map(({ op }) => op.payload)
}

test('rejecting a suggested web page twice counts once, and the page can still be confirmed', async () => {
  const rejected = await write(judgeNamedThing, { namedThingId, verdict: 'rejected', url })
  await write(judgeNamedThing, { namedThingId, verdict: 'rejected', url })
  const turnedDown = { verdict: 'rejected', url, rejected: `["${url}"]`, by: 'person', links: 1 }
  expect(await readDecision()).toEqual(turnedDown)

  const confirmed = await write(judgeNamedThing, { namedThingId, verdict: 'confirmed', url })
  expect(await readDecision()).toMatchObject({ verdict: 'confirmed', rejected: '[]' })
  await expect(write(undoNamedThingChange, rejected)).rejects.toThrow('This has changed since.')
  await write(undoNamedThingChange, confirmed)
  expect(await readDecision()).toEqual(turnedDown)
  await write(undoNamedThingChange, rejected)
  expect(await readDecision()).toEqual({
    verdict: null,
    url: null,
    rejected: '[]',
    by: 'finder',
    links: 1,
  })
  expect((await queued()).slice(2)).toEqual([
    { verdict: 'confirmed', url },
    { verdict: 'rejected', url },
    { verdict: 'cleared', url },
  ])
})

test('removing a named thing also deletes its link to the note, and undo restores the link', async () => {
  const removed = await write(removeNamedThing, namedThingId)
  expect(await readDecision()).toMatchObject({ verdict: 'removed', url, links: 0 })
  await write(undoRemoveNamedThing, removed)
  expect(await readDecision()).toMatchObject({ verdict: null, links: 1 })
  await db.execute(Sql`UPDATE named_things SET match = NULL, entity_id = NULL`)
  await write(removeNamedThing, namedThingId)
  expect(await queued()).toEqual([
    { verdict: 'removed', url },
    { verdict: 'cleared' },
    { verdict: 'removed' },
  ])
})

test('removing a thing that a note names twice removes both mentions, and undo restores both', async () => {
  const secondMention = { id: newId(), item_id: noteId, entity_id: thingId, ...rowTimes }
  await addRows(db, named_things, [{ ...secondMention, said_as: 'the film', status: 'none' }])
  const named = () =>
    db.getAll(Sql`SELECT verdict, (SELECT count(*) FROM item_entities WHERE deleted_at IS NULL) AS links
      FROM named_things`)
  const before = await named()
  const removed = await write(removeNamedThing, secondMention.id)
  expect(await named()).toEqual([1, 2].map(() => ({ verdict: 'removed', links: 0 })))
  await write(undoRemoveNamedThing, removed)
  expect(await named()).toEqual(before)
})

test('removing a web address whose page is in the library removes both from the note', async () => {
  await db.execute(Sql`UPDATE named_things SET entity_id = NULL`)
  const named = { id: namedThingId, thingId: null }
  const removed = await write(removeThingFromNote, { noteId, named, thingId })
  expect(await readDecision()).toMatchObject({ verdict: 'removed', links: 0 })
  await write(undoRemoveThingFromNote, removed)
  expect(await readDecision()).toMatchObject({ verdict: null, links: 1 })
})

test('saves the web address of a named thing as a note', async () => {
  const id = await write(saveNamedThingAsNote, namedThingId)
  expect(await db.get(Sql`SELECT id, content FROM items`)).toEqual({ id, content: url })
})
