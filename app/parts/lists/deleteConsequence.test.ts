import { openTestLibrary, TEST_USER } from '@fendles/client/database/testLibrary'
import {
  addRows,
  fendleRow,
  filingRow,
  GONE,
  linkRow,
  noteRow,
  thingRow,
  waitingFileRow,
} from '@fendles/client/database/testRows'
import { readOnce } from '@fendles/client/reads/makeRead'
import { type NoteBelongings, noteBelongingsRead } from '@fendles/client/reads/notes/noteDeletion'
import { files_to_send, refused_writes } from '@fendles/client/schema/deviceTables'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { attachments, thingLinks } from '@fendles/core/schema/noteTables'
import { share_people } from '@fendles/core/schema/sharingTables'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { deleteConsequenceWording, readDeleteConsequence } from './deleteConsequence'

const NOTHING: NoteBelongings = {
  subNoteIds: '[]',
  taskCount: 0,
  filenames: '[]',
  recordingCount: 0,
  emptiedFendles: '[]',
  isAnyRefused: 0,
}

const onFendle = (name: string) => ({ emptiedFendles: JSON.stringify([{ name, parentId: null }]) })

test.each<[string, Partial<NoteBelongings>, string | undefined]>([
  ['nothing', {}, undefined],
  ['one task', { taskCount: 1 }, 'Its 1 task goes with it.'],
  ['a photo and a video', { filenames: '[null,"b.mov"]' }, 'Its 1 photo and 1 video go with it.'],
  [
    'one of everything',
    {
      subNoteIds: '["a"]',
      taskCount: 1,
      filenames: '["a.jpg","b.mp4","c.pdf"]',
      recordingCount: 1,
    },
    'Its 1 sub-note, 1 task, 1 photo, 1 video, 1 file and 1 recording go with it.',
  ],
  [
    'a task, and is the only one on its fendle',
    { taskCount: 1, ...onFendle('Trips') },
    'Its 1 task goes with it. The fendle stays.',
  ],
  ['nothing, and is the only one in the Inbox', onFendle('Inbox'), undefined],
])('says what is deleted with a note that has %s', (_what, belongings, message) => {
  const wording = deleteConsequenceWording(
    { ...NOTHING, ...belongings },
    { noteCount: 1, lostAccess: null },
  )
  expect(wording).toBe(message)
})

test('says who will no longer see the deleted notes and sub-notes', async () => {
  const db = await openTestLibrary()
  await addRows(db, notes, [
    noteRow({ id: 'trip' }),
    noteRow({ id: 'day 1', parent_item_id: 'trip' }),
    noteRow({ id: 'diary' }),
  ])
  const sharedWith = (name: string, note_id: string) =>
    addRows(db, share_people, [{ id: `${note_id}/${name}`, note_id, user_id: name, name }])
  const consequence = (...ids: string[]) =>
    readDeleteConsequence(
      { db, userId: TEST_USER },
      ids.map((id) => idFrom<NoteId>(id)),
    )
  await sharedWith('Bo', 'trip')
  expect(await consequence('trip')).toBe(
    'Its 1 sub-note goes with it. Bo will no longer see this note.',
  )
  await sharedWith('Samira', 'day 1')
  expect(await consequence('trip', 'diary')).toBe(
    'Their 1 sub-note goes with them. Bo and Samira will no longer see 1 note.',
  )
  await db.close()
})

test('says that a note the server refused can’t be restored later', async () => {
  const db = await openTestLibrary()
  await addRows(db, notes, [noteRow({ id: 'refused' }), noteRow({ id: 'sent' })])
  const payload = { content: 'Soup', source: 'text' }
  const op = { op_id: 'o', entity: 'item', entity_id: 'refused', op: 'upsert', payload }
  await addRows(db, refused_writes, [op])
  const consequence = (id: string) =>
    readDeleteConsequence({ db, userId: TEST_USER }, [idFrom<NoteId>(id)])
  expect(await consequence('refused')).toBe('What couldn’t be sent can’t be restored later.')
  expect(await consequence('sent')).toBeUndefined()
  await db.close()
})

test('counts everything in a note and its sub-notes that no other note has', async () => {
  const db = await openTestLibrary()
  await addRows(db, notes, [
    noteRow({ id: 'trip' }),
    noteRow({ id: 'day 1', parent_item_id: 'trip' }),
    noteRow({ id: 'deleted before', parent_item_id: 'trip', ...GONE }),
    noteRow({ id: 'other' }),
  ])
  await addRows(db, things, [
    thingRow({ id: 'list' }),
    thingRow({ id: 'line', parent_entity_id: 'list' }),
    thingRow({ id: 'next line', parent_entity_id: 'list' }),
    // Added on the page of the task, so the note doesn’t mention it.
    thingRow({ id: 'pack' }),
    thingRow({ id: 'tent', parent_entity_id: 'pack' }),
    thingRow({ id: 'in both' }),
    thingRow({ id: 'of day 1' }),
  ])
  await addRows(db, thingLinks, [
    linkRow('trip', 'list'),
    linkRow('trip', 'line'),
    linkRow('trip', 'next line'),
    linkRow('trip', 'pack'),
    linkRow('trip', 'in both'),
    linkRow('other', 'in both'),
    linkRow('day 1', 'of day 1'),
  ])
  await addRows(db, attachments, [{ id: 'map', item_id: 'trip', filename: 'map.pdf' }])
  const waiting = { filename: 'on its way.pdf', item_id: 'day 1' }
  await addRows(db, files_to_send, [waitingFileRow({ id: 'new', ...waiting })])
  await addRows(db, fendles, [fendleRow({ id: 'Trips' }), fendleRow({ id: 'Full' })])
  await addRows(db, noteFilings, [
    filingRow('trip', 'Trips'),
    filingRow('trip', 'Full'),
    filingRow('other', 'Full'),
  ])
  const belongings = await readOnce(db, noteBelongingsRead([idFrom('trip')]))
  expect(belongings).toEqual([
    {
      subNoteIds: '["day 1"]',
      // "list", "pack" and "of day 1". The tasks in them don’t count.
      taskCount: 3,
      filenames: '["map.pdf","on its way.pdf"]',
      recordingCount: 0,
      emptiedFendles: '[{"name":"Trips","parentId":null}]',
      isAnyRefused: 0,
    },
  ])
  await db.close()
})
