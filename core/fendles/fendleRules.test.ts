import { expect, test } from 'vitest'
import { type FendleId, idFrom } from '../ids/recordId'
import { fendleCreateProblem, fendleMoveProblem, fendleRenameProblem } from './fendleRules'

const inbox = { id: idFrom<FendleId>('inbox'), parentId: null, name: 'Inbox' }
const work = { id: idFrom<FendleId>('work'), parentId: null, name: 'Work' }
const trips = { id: idFrom<FendleId>('trips'), parentId: idFrom<FendleId>('work'), name: 'Trips' }
const top = [inbox, work]

test.each([
  [
    'allows',
    'a fendle with a new name',
    { name: 'Garden', parentId: null, parent: null, siblings: top },
  ],
  [
    'forbids',
    'a fendle with a blank name',
    { name: '  ', parentId: null, parent: null, siblings: top },
  ],
  [
    'forbids',
    'a fendle with the plural of a sibling’s name',
    { name: 'works', parentId: null, parent: null, siblings: top },
  ],
  [
    'forbids',
    'a fendle inside one that doesn’t exist',
    { name: 'Rome', parentId: 'x', parent: null, siblings: [] },
  ],
  [
    'forbids',
    'a fendle in the Inbox',
    { name: 'Rome', parentId: 'inbox', parent: inbox, siblings: [] },
  ],
])('%s creating %s', (verb, _case, input) => {
  expect(fendleCreateProblem({ levels: 1, ...input }) === null).toBe(verb === 'allows')
})

test.each([
  ['allows', 'a fendle to its own name in capitals', { fendle: work, name: 'WORK', siblings: top }],
  [
    'forbids',
    'a fendle to the name of a sibling',
    { fendle: trips, name: 'Inbox', siblings: [inbox, trips] },
  ],
  ['forbids', 'the Inbox', { fendle: inbox, name: 'Pile', siblings: top }],
])('%s renaming %s', (verb, _case, input) => {
  expect(fendleRenameProblem(input) === null).toBe(verb === 'allows')
})

const toTop = { newParentId: null, newParent: null, newParentIsInsideFendle: false, siblings: top }

test.each([
  ['allows', 'a fendle to the top level', { fendle: trips, ...toTop }],
  ['allows', 'the Inbox among its siblings', { fendle: inbox, ...toTop }],
  [
    'forbids',
    'a fendle next to another with the same name',
    { fendle: { ...trips, name: 'work' }, ...toTop },
  ],
  [
    'forbids',
    'a fendle into one of its own sub-fendles',
    {
      ...toTop,
      fendle: work,
      newParentId: 'trips',
      newParent: trips,
      newParentIsInsideFendle: true,
    },
  ],
  ['forbids', 'a fendle that no longer exists', { fendle: null, ...toTop }],
])('%s moving %s', (verb, _case, input) => {
  expect(fendleMoveProblem({ levels: 1, ...input }) === null).toBe(verb === 'allows')
})
