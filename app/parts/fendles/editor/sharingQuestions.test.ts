import { openTestLibrary, TEST_USER } from '@fendles/client/database/testLibrary'
import { addRows, fendleRow, filingRow, noteRow } from '@fendles/client/database/testRows'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { share_people } from '@fendles/core/schema/sharingTables'
import { expect, test, vi } from 'vitest'
import { questionBeforeDeleting } from './sharingQuestions'

vi.mock('@fendles/app/base/platform/network', () => ({ network: { isOnline: () => true } }))

test.each([
  ['the fendle is', ['kitchen'], 'Tom will lose this fendle and its 2 notes.'],
  // The inner fendle moves up into the parent, so Tom keeps its note.
  ['its parent is', ['home'], 'Tom will lose this fendle and its 1 note.'],
  ['both are', ['home', 'kitchen'], 'Tom will lose this fendle and its 1 note.'],
])('says what people lose when a fendle is deleted, if %s shared', async (_what, shared, body) => {
  const db = await openTestLibrary()
  await addRows(db, fendles, [
    fendleRow({ id: 'home' }),
    fendleRow({ id: 'kitchen', parent_id: 'home' }),
    fendleRow({ id: 'recipes', parent_id: 'kitchen' }),
  ])
  await addRows(db, notes, [noteRow({ id: 'plan' }), noteRow({ id: 'soup' })])
  await addRows(db, noteFilings, [filingRow('plan', 'kitchen'), filingRow('soup', 'recipes')])
  await addRows(
    db,
    share_people,
    shared.flatMap((fendle_id) => [
      { id: `${fendle_id}/me`, fendle_id, user_id: TEST_USER, name: 'Me', role: 'owner' },
      { id: `${fendle_id}/tom`, fendle_id, user_id: 'tom', name: 'Tom', role: 'editor' },
    ]),
  )
  const kitchen = { id: idFrom<FendleId>('kitchen'), name: 'Kitchen' }
  const question = await questionBeforeDeleting({ db, userId: TEST_USER }, kitchen)
  expect(question?.body).toBe(body)
})
