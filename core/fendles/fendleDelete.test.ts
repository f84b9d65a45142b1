import { expect, test } from 'vitest'
import { type FendleId, idFrom } from '../ids/recordId'
import { type FendleDeleteInput, planFendleDelete } from './fendleDelete'

const trips = { id: idFrom<FendleId>('trips'), parentId: null, name: 'Trips' }
const on = (...ids: string[]) =>
  ids.map((fendleId) => ({ fendleId: idFrom<FendleId>(fendleId), deletedAt: null }))
const off = (fendleId: string) => ({
  fendleId: idFrom<FendleId>(fendleId),
  deletedAt: '2026-03-02T10:00:00Z',
})

const full: FendleDeleteInput = {
  fendle: trips,
  children: [{ id: idFrom('italy'), name: 'Italy' }],
  siblings: [trips, { id: idFrom('work'), name: 'Work' }],
  notes: [
    { noteId: idFrom('also-on-work'), assignedBy: 'user', links: on('trips', 'work') },
    { noteId: idFrom('only-on-trips'), assignedBy: 'llm', links: [...on('trips'), off('work')] },
  ],
  things: [{ thingId: idFrom('rome'), assignedBy: 'llm' }],
  inboxId: idFrom('inbox'),
}

test('deleting a fendle moves its sub-fendles up, and notes that are on no other fendle to the Inbox', () => {
  const result = planFendleDelete(full)
  expect(
    result.ok &&
      result.plan.ops.map(({ entity, op, entityId, payload }) => [entity, op, entityId, payload]),
  ).toEqual([
    ['category', 'upsert', 'italy', { parentId: null, onlyIfIn: 'trips' }],
    ['item_category', 'delete', 'also-on-work', { categoryId: 'trips', assignedBy: 'user' }],
    ['item_category', 'delete', 'only-on-trips', { categoryId: 'trips', assignedBy: 'user' }],
    ['entity_category', 'delete', 'rome', { categoryId: 'trips', assignedBy: 'user' }],
    ['item_category', 'upsert', 'only-on-trips', { categoryId: 'inbox', assignedBy: 'user' }],
    ['category', 'delete', 'trips', {}],
  ])
  expect(result.ok && result.plan.restore).toEqual({
    childIds: ['italy'],
    childNames: { italy: 'Italy' },
    memberships: [
      { itemId: 'also-on-work', assignedBy: 'user' },
      { itemId: 'only-on-trips', assignedBy: 'llm' },
    ],
    inboxRemovals: [{ itemId: 'only-on-trips', inboxId: 'inbox' }],
    entityFiles: [{ entityId: 'rome', assignedBy: 'llm' }],
  })
})

test.each([
  ['Ideas', 'Ideas (Trips)'],
  ['idea ', 'idea (Trips)'],
  ['Inbox', 'Inbox (Trips)'],
  ['Trip', 'Trip'],
  ['Old', 'Old (Trips 2)'],
])('the sub-fendle %j of the deleted “Trips” gets the unique name %j', (name, moved) => {
  const siblings = [
    trips,
    { id: idFrom<FendleId>('ideas'), name: 'Ideas' },
    { id: idFrom<FendleId>('old'), name: 'Old' },
    { id: idFrom<FendleId>('old-trips'), name: 'Old (Trips)' },
  ]
  const result = planFendleDelete({ ...full, children: [{ id: idFrom('child'), name }], siblings })
  const move = { parentId: null, onlyIfIn: 'trips' }
  const payload = name === moved ? move : { ...move, name: moved }
  expect(result).toMatchObject({
    plan: {
      ops: expect.arrayContaining([
        { entity: 'category', entityId: 'child', op: 'upsert', payload },
      ]),
    },
  })
})

test('deleting an empty fendle doesn’t involve the Inbox', () => {
  const result = planFendleDelete({ ...full, children: [], notes: [], things: [] })
  expect(result).toMatchObject({ ok: true, plan: { inboxId: null, ops: [{ op: 'delete' }] } })
})

test.each([
  ['gone', { fendle: null }],
  ['inbox', { fendle: { id: idFrom<FendleId>('inbox'), parentId: null, name: ' INBOX ' } }],
  ['no-inbox', { inboxId: null }],
])('refuses to delete a fendle, and gives the reason "%s"', (reason, change) => {
  expect(planFendleDelete({ ...full, ...change })).toMatchObject({ ok: false, reason })
})
