import type { NotTakenChange } from '@fendles/client/reads/notTakenChanges'
import type { RefusedNote } from '@fendles/client/upload/refusedNotes'
import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { notTakenToastMessage } from './notTakenToastMessage'

const change: NotTakenChange = {
  opId: 'op',
  entity: 'category',
  reason: 'server_refused',
  code: null,
  message: null,
  refusedAt: '2026',
  sentName: null,
  field: null,
  isHere: 1,
  name: 'Food',
  title: null,
  content: null,
  fendleNames: null,
}
const note: RefusedNote = {
  id: idFrom('n'),
  title: null,
  content: 'Soup',
  reason: null,
  refusedAt: '2026',
}

const move = { entity: 'correction', field: 'categories', name: null, title: 'Soup' }
const toGoneFendle = { ...move, code: 'fendle_not_found' }
const MIA_JOINED = {
  code: 'others_would_see',
  message: 'Mia got access to that fendle in the meantime.',
}
const toMorePeople = { ...MIA_JOINED, entity: 'item_category', name: null }
const movedElsewhere = { ...move, code: 'fendles_changed' }

test('says nothing if all changes were accepted', () => {
  expect(notTakenToastMessage([], [])).toBeNull()
})

test.each<[string, Partial<NotTakenChange>[], RefusedNote[]?]>([
  ['Couldn’t save a change to “Food”', [{}]],
  ['Couldn’t save “Meals” · back to “Food”', [{ sentName: 'Meals' }]],
  ['Couldn’t save “Meals” · gone from this phone', [{ sentName: 'Meals', name: null, isHere: 0 }]],
  ['Couldn’t save that change', [{ entity: 'account_layout', name: null, isHere: 0 }]],
  ['Couldn’t send “Soup” · it stays on this phone', [], [note]],
  ['Couldn’t save 3 changes', [{}, {}], [note]],
  ['Couldn’t move “Soup” · still on Kitchen', [{ ...move, fendleNames: 'Kitchen' }]],
  ['Couldn’t move “Soup” · that fendle no longer exists', [toGoneFendle]],
  [
    'Couldn’t move “Soup” · its fendles had changed somewhere else, now on Kitchen',
    [{ ...movedElsewhere, fendleNames: 'Kitchen' }],
  ],
  [
    'Couldn’t add “A gift” · Mia got access to that fendle in the meantime',
    [{ ...toMorePeople, title: 'A gift' }],
  ],
  [
    'Couldn’t move 2 notes · Mia got access to that fendle in the meantime',
    [
      { ...move, ...MIA_JOINED },
      { ...move, ...MIA_JOINED },
    ],
  ],
  ['Couldn’t move 2 notes · that fendle no longer exists', [toGoneFendle, toGoneFendle]],
  [
    'Couldn’t move 2 notes · their fendles had changed somewhere else',
    [movedElsewhere, movedElsewhere],
  ],
  ['Couldn’t move 2 notes', [toGoneFendle, movedElsewhere]],
  ['Couldn’t save 2 changes', [toGoneFendle, {}]],
])('says "%s"', (message, changes, notes = []) => {
  const rows = changes.map((sample) => ({ ...change, ...sample }))
  expect(notTakenToastMessage(rows, notes)).toBe(message)
})
