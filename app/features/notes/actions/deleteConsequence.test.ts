import { openTestLibrary } from '@fendles/client/database/testLibrary'
import {
  addRows,
  fendleRow,
  filingRow,
  linkRow,
  noteRow,
  thingRow,
  waitingFileRow,
} from '@fendles/client/database/testRows'
import { readOnce } from '@fendles/client/reads/makeRead'
import { noteBelongingsRead } from '@fendles/client/reads/noteDeletion'
import { files_to_send } from '@fendles/client/schema/deviceTables'
import { idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { attachments, thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { deleteNoteMessage } from './deleteConsequence'

test.each([
  ['nothing', 0, [], 0, [], undefined],
  ['one task', 1, [], 0, [], 'Its 1 task goes with it.'],
  ['a photo and a video', 0, [null, 'b.mov'], 0, [], 'Its 1 photo and 1 video go with it.'],
  [
    'tasks, files and recordings',
    1,
    ['a.jpg', 'b.mp4', 'c.pdf'],
    1,
    [],
    'Its 1 task, 1 photo, 1 video, 1 file and 1 recording go with it.',
  ],
  [
    'a task, and is the only one on its fendle',
    1,
    [],
    0,
    ['Trips'],
    'Its 1 task goes with it. The fendle stays.',
  ],
  ['nothing, and is the only one in the Inbox', 0, [], 0, ['Inbox'], undefined],
  [
    'a task, and is shared',
    1,
    [],
    0,
    [],
    'Bo and Samira will no longer see this note. Its 1 task goes with it.',
    ['Bo', 'Samira'],
  ],
])(
  'says what is deleted with a note that has %s',
  (_what, taskCount, filenames, recordingCount, emptied, message, others: string[] = []) => {
    const belongings = {
      taskCount,
      filenames: JSON.stringify(filenames),
      recordingCount,
      emptiedFendles: JSON.stringify(emptied.map((name) => ({ name, parentId: null }))),
    }
    expect(deleteNoteMessage(belongings, others)).toBe(message)
  },
)

test('only lists what isn’t used by other notes', async () => {
  const db = await openTestLibrary()
  await addRows(db, notes, [noteRow({ id: 'trip' }), noteRow({ id: 'other' })])
  await addRows(db, things, [
    thingRow({ id: 'list' }),
    thingRow({ id: 'line', parent_entity_id: 'list' }),
    thingRow({ id: 'in both' }),
  ])
  await addRows(db, thingLinks, [
    linkRow('trip', 'list'),
    linkRow('trip', 'line'),
    linkRow('trip', 'in both'),
    linkRow('other', 'in both'),
  ])
  await addRows(db, attachments, [{ id: 'map', item_id: 'trip', filename: 'map.pdf' }])
  const waiting = { filename: 'on its way.pdf', item_id: 'trip' }
  await addRows(db, files_to_send, [waitingFileRow({ id: 'new', ...waiting })])
  await addRows(db, fendles, [fendleRow({ id: 'Trips' }), fendleRow({ id: 'Full' })])
  await addRows(db, noteFilings, [
    filingRow('trip', 'Trips'),
    filingRow('trip', 'Full'),
    filingRow('other', 'Full'),
  ])
  const [belongings] = await readOnce(db, noteBelongingsRead(idFrom('trip')))
  expect(belongings).toEqual({
    // Counts `line`, but not `list`, the checklist that contains it.
    taskCount: 1,
    filenames: '["map.pdf","on its way.pdf"]',
    recordingCount: 0,
    emptiedFendles: '[{"name":"Trips","parentId":null}]',
  })
  await db.close()
})
