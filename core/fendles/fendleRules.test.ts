import { expect, test } from 'vitest'
import { type FendleId, idFrom } from '../ids/recordId'
import { fendleCreateProblem, fendleMoveProblem, fendleRenameProblem } from './fendleRules'

const inbox = { id: idFrom<FendleId>('inbox'), parentId: null, name: 'Inbox' }
const work = { id: idFrom<FendleId>('work'), parentId: null, name: 'Work' }
const trips = { id: idFrom<FendleId>('trips'), parentId: idFrom<FendleId>('work'), name: 'Trips' }
const top = [inbox, work]

test.each([
  ['a new name', { name: 'Garden', parentId: null, parent: null, siblings: top }, true],
  ['a blank name', { name: '  ', parentId: null, parent: null, siblings: top }, false],
  ['the name of a sibling', { name: 'works', parentId: null, parent: null, siblings: top }, false],
  ['a missing parent', { name: 'Rome', parentId: 'x', parent: null, siblings: [] }, false],
  [
    'the Inbox as its parent',
    { name: 'Rome', parentId: 'inbox', parent: inbox, siblings: [] },
    false,
  ],
])('allows creating a fendle with %s: $2', (_case, input, isFine) => {
  expect(fendleCreateProblem({ levels: 1, ...input }) === null).toBe(isFine)
})

test.each([
  ['its own name in capitals', { fendle: work, name: 'WORK', siblings: top }, true],
  ['the name of another', { fendle: trips, name: 'Inbox', siblings: [inbox, trips] }, false],
  ['another name, if it is the Inbox', { fendle: inbox, name: 'Pile', siblings: top }, false],
])('allows renaming a fendle to %s: $2', (_case, input, isFine) => {
  expect(fendleRenameProblem(input) === null).toBe(isFine)
})

const toTop = { newParentId: null, newParent: null, newParentIsInsideFendle: false, siblings: top }

test.each([
  ['up to the top', { fendle: trips, ...toTop }, true],
  ['among its siblings, the Inbox too', { fendle: inbox, ...toTop }, true],
  ['next to a fendle with the same name', { fendle: { ...trips, name: 'work' }, ...toTop }, false],
  [
    'into a fendle inside it',
    {
      ...toTop,
      fendle: work,
      newParentId: 'trips',
      newParent: trips,
      newParentIsInsideFendle: true,
    },
    false,
  ],
  ['that no longer exists', { fendle: null, ...toTop }, false],
])('allows moving a fendle %s: $2', (_case, input, isFine) => {
  expect(fendleMoveProblem({ levels: 1, ...input }) === null).toBe(isFine)
})
