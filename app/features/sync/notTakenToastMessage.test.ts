import type { NotTakenChange } from '@fendles/client/reads/notTakenChanges'
import type { UnsentNote } from '@fendles/client/upload/unsentNotes'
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
const note: UnsentNote = {
  id: idFrom('n'),
  title: null,
  content: 'Soup',
  reason: null,
  refusedAt: '2026',
}

const move = { entity: 'correction', field: 'categories', name: null, title: 'Soup' }
const toGoneFendle = { ...move, code: 'fendle_not_found' }
const toMorePeople = { entity: 'item_category', code: 'others_would_see', name: null }
const movedElsewhere = { ...move, code: 'fendles_changed' }

test.each<[Partial<NotTakenChange>[], UnsentNote[], string | null]>([
  [[], [], null],
  [[{}], [], 'Couldn’t save a change to “Food”'],
  [[{ sentName: 'Meals' }], [], 'Couldn’t save “Meals” · back to “Food”'],
  [
    [{ sentName: 'Meals', name: null, isHere: 0 }],
    [],
    'Couldn’t save “Meals” · gone from this phone',
  ],
  [[{ entity: 'account_layout', name: null, isHere: 0 }], [], 'Couldn’t save that change'],
  [[], [note], 'Couldn’t send “Soup” · it stays on this phone'],
  [[{}, {}], [note], 'Couldn’t save 3 changes'],
  [[{ ...move, fendleNames: 'Kitchen' }], [], 'Couldn’t move “Soup” · still on Kitchen'],
  [[toGoneFendle], [], 'Couldn’t move “Soup” · that fendle no longer exists'],
  [
    [{ ...movedElsewhere, fendleNames: 'Kitchen' }],
    [],
    'Couldn’t move “Soup” · its fendles had changed somewhere else, now on Kitchen',
  ],
  [
    [{ ...toMorePeople, title: 'A gift' }],
    [],
    'Couldn’t add “A gift” · more people see that fendle now',
  ],
  [[toGoneFendle, toGoneFendle], [], 'Couldn’t move 2 notes · that fendle no longer exists'],
  [
    [movedElsewhere, movedElsewhere],
    [],
    'Couldn’t move 2 notes · their fendles had changed somewhere else',
  ],
  [[toGoneFendle, movedElsewhere], [], 'Couldn’t move 2 notes'],
  [[toGoneFendle, {}], [], 'Couldn’t save 2 changes'],
])('for the refused changes %j and notes %j, says: %s', (changes, notes, message) => {
  expect(
    notTakenToastMessage(
      changes.map((sample) => ({ ...change, ...sample })),
      notes,
    ),
  ).toBe(message)
})
