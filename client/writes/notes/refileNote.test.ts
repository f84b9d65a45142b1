import { newId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { expect, test } from 'vitest'
import { openTestLibrary, TEST_USER } from '../../database/testLibrary'
import { addRows, fendleRow, filingRow, noteRow } from '../../database/testRows'
import { readQueue } from '../../upload/readQueue'
import { runWrite } from '../runWrite'
import { refileNote } from './refileNote'

test.each([
  ['asks the server again where to file a note that is in the Inbox', 'Inbox', 'classified', 1],
  ['asks the server again where to file a note that is on no fendle', null, 'classified', 1],
  ['leaves a note on another fendle alone', 'Trips', 'classified', 0],
  ['leaves a note alone that the person put into the Inbox', 'Inbox', 'corrected', 0],
  ['leaves a note alone that is still waiting to be filed', 'Inbox', 'pending', 0],
])('%s', async (_name, fendleName, classification_status, requestCount) => {
  const db = await openTestLibrary()
  const id = newId()
  await addRows(db, notes, [noteRow({ id, content: 'Choir on Tuesday', classification_status })])
  const fendleRows = ['Inbox', 'Trips'].map((name) => fendleRow({ id: newId(), name }))
  await addRows(db, fendles, fendleRows)
  const filedOn = fendleRows.filter(({ name }) => name === fendleName)
  await addRows(
    db,
    noteFilings,
    filedOn.map((fendle) => filingRow(id, fendle.id)),
  )
  await runWrite(db, refileNote, [id], { userId: TEST_USER })
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  expect(ops).toHaveLength(requestCount)
  await db.close()
})
