import { openTestLibrary, TEST_USER } from '@fendles/client/database/testLibrary'
import { addRows, fendleRow, filingRow, noteRow } from '@fendles/client/database/testRows'
import { idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { share_people } from '@fendles/core/schema/sharingTables'
import { expect, test } from 'vitest'
import { questionBeforeLosing } from './questionBeforeLosing'

const named = (id: string) => ({ id: idFrom(id), name: id })

test.each([
  ['Delete', undefined, ['kitchen'], 'Tom will lose this fendle and its 2 notes.'],
  // `recipes` moves up into `home`, so Tom keeps the note on it.
  ['Delete', undefined, ['home'], 'Tom will lose this fendle and its 1 note.'],
  ['Delete', undefined, ['home', 'kitchen'], 'Tom will lose this fendle and its 1 note.'],
  // Tom keeps `recipes`, because it is shared with him too.
  ['Delete', undefined, ['kitchen', 'recipes'], 'Tom will lose this fendle and its 1 note.'],
  ['Merge', 'diary', ['kitchen'], 'Tom will lose this fendle and its 2 notes.'],
  ['Merge', 'diary', ['home'], 'Tom will lose this fendle and its 2 notes.'],
  ['Merge', 'diary', ['kitchen', 'diary'], undefined],
  ['Move', 'diary', ['home'], 'Tom will lose this fendle and its 2 notes.'],
  ['Move', 'diary', ['kitchen'], undefined],
] as const)('%s “kitchen” into %s, with %j shared: %s', async (verb, into, shared, body) => {
  const db = await openTestLibrary()
  await addRows(db, fendles, [
    fendleRow({ id: 'diary' }),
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
  const change = { verb, fendle: named('kitchen'), into: into && named(into) }
  const question = await questionBeforeLosing({ db, userId: TEST_USER }, change)
  expect(question?.body).toBe(body)
})
