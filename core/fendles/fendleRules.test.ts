import { expect, test } from 'vitest'
import { type FendleId, idFrom } from '../ids/recordId'
import { fendleCreateProblem, fendleMoveProblem, fendleRenameProblem } from './fendleRules'

const inbox = { id: idFrom<FendleId>('inbox'), parentId: null, name: 'Inbox' }
const work = { id: idFrom<FendleId>('work'), parentId: null, name: 'Work' }
const trips = { id: idFrom<FendleId>('trips'), parentId: idFrom<FendleId>('work'), name: 'Trips' }
const top = [inbox, work]

test.each([
  ['allows', 'a new name', { name: 'Garden', parentId: null, parent: null, siblings: top }],
  ['refuses', 'a blank name', { name: '  ', parentId: null, parent: null, siblings: top }],
  [
    'refuses',
    'the plural of a sibling’s name',
    { name: 'works', parentId: null, parent: null, siblings: top },
  ],
  ['refuses', 'a missing parent', { name: 'Rome', parentId: 'x', parent: null, siblings: [] }],
  [
    'refuses',
    'the Inbox as its parent',
    { name: 'Rome', parentId: 'inbox', parent: inbox, siblings: [] },
  ],
])('%s creating a fendle with %s', (verb, _case, input) => {
  expect(fendleCreateProblem({ levels: 1, ...input }) === null).toBe(verb === 'allows')
})

test.each([
  ['allows', 'its own name in capitals', { fendle: work, name: 'WORK', siblings: top }],
  ['refuses', 'the name of a sibling', { fendle: trips, name: 'Inbox', siblings: [inbox, trips] }],
  ['refuses', 'another name, if it is the Inbox', { fendle: inbox, name: 'Pile', siblings: top }],
])('%s renaming a fendle to %s', (verb, _case, input) => {
  expect(fendleRenameProblem(input) === null).toBe(verb === 'allows')
})

const toTop = { newParentId: null, newParent: null, newParentIsInsideFendle: false, siblings: top }

test.each([
  ['allows', 'up to the top', { fendle: trips, ...toTop }],
  ['allows', 'among its siblings, even if it is the Inbox', { fendle: inbox, ...toTop }],
  [
    'refuses',
    'next to a fendle with the same name',
    { fendle: { ...trips, name: 'work' }, ...toTop },
  ],
  [
    'refuses',
    'into one of its own sub-fendles',
    {
      ...toTop,
      fendle: work,
      newParentId: 'trips',
      newParent: trips,
      newParentIsInsideFendle: true,
    },
  ],
  ['refuses', 'that no longer exists', { fendle: null, ...toTop }],
])('%s moving a fendle %s', (verb, _case, input) => {
  expect(fendleMoveProblem({ levels: 1, ...input }) === null).toBe(verb === 'allows')
})
