import { describe, expect, test } from 'vitest'
import { newId } from '../ids/recordId'
import { outboxOpSchema } from './operations'
import { unknownFields } from './unknownFields'

const id = newId()
const stamp = { opId: id, entityId: id, clientUpdatedAt: '2026-03-02T10:00:00.123000Z' }
const link = { itemId: id, itemContent: 'Soup' }
const record = { recipeId: id, expectedRevision: 0, content: { kind: 'selection', batchScale: 2 } }

function readOp(op: object) {
  return outboxOpSchema.safeParse({ ...stamp, ...op })
}

describe('operations that phones send', () => {
  test.each([
    ['item', 'upsert', {}],
    ['item', 'upsert', { content: 'New', contentBase: 'Old' }],
    ['item', 'delete', {}],
    ['share_capture', 'delete', { shareKey: id }],
    ['category', 'upsert', { color: '#a32a16', onlyIfNoColor: true }],
    ['item_category', 'delete', { categoryId: id }],
    ['correction', 'upsert', { ...link, field: 'confirm', oldValue: null, newValue: null }],
    ['correction', 'upsert', { ...link, field: 'categories', oldValue: [], newValue: [id] }],
    ['entity', 'upsert', { state: 'done', expectedFields: { state: 'open', stateAt: null } }],
    ['entity', 'delete', { withLine: true }],
    ['synced_record', 'upsert', { localId: '', syncedFields: { name: null } }],
    ['connection', 'upsert', { settings: { calendars: {} } }],
    ['account_layout', 'upsert', { name: 'home_places', value: { order: [1, 2] } }],
    ['recipe_record', 'delete', record],
    [
      'recipe_action',
      'upsert',
      {
        recipeId: id,
        taskPreconditions: [],
        operations: [{ ...stamp, entity: 'recipe_record', op: 'upsert', payload: record }],
      },
    ],
    [
      'task_action',
      'upsert',
      {
        operations: [{ ...stamp, entity: 'item', op: 'upsert', payload: { content: '- [x] Tea' } }],
      },
    ],
  ])('%s %s keeps its whole payload', (entity, op, payload) => {
    expect(readOp({ entity, op, payload }).data?.payload).toEqual(payload)
  })
})

test.each([
  ['an unknown entity', { entity: 'planet', op: 'upsert', payload: {} }],
  ['a note whose id is a path', { entity: 'item', entityId: '../a', op: 'delete', payload: {} }],
  ['a filing without its fendle', { entity: 'item_category', op: 'upsert', payload: {} }],
  ['deleting a connection', { entity: 'connection', op: 'delete', payload: {} }],
  [
    'a filing inside a task action',
    {
      entity: 'task_action',
      op: 'upsert',
      payload: {
        operations: [
          { ...stamp, entity: 'item_category', op: 'upsert', payload: { categoryId: id } },
        ],
      },
    },
  ],
  [
    'an expected value for a field that is never compared',
    { entity: 'entity', op: 'upsert', payload: { expectedFields: { sortKey: 'a' } } },
  ],
  [
    'a shopping line whose name isn’t text',
    {
      entity: 'shopping_change',
      op: 'upsert',
      payload: {
        writes: [{ table: 'shopping_lines', op: 'upsert', id, fields: { name: ['Milk'] } }],
      },
    },
  ],
  [
    'a sort order too large to be stored exactly',
    { entity: 'category', op: 'upsert', payload: { sortOrder: 2 ** 60 } },
  ],
  [
    'a layout name with spaces',
    { entity: 'account_layout', op: 'upsert', payload: { name: 'My home', value: {} } },
  ],
])('%s is refused', (_case, op) => {
  expect(readOp(op).success).toBe(false)
})

test('lists the fields of an operation that its schema doesn’t know, at any depth', () => {
  const tick = { ...stamp, entity: 'entity', op: 'upsert' }
  const op = {
    ...stamp,
    entity: 'task_action',
    op: 'upsert',
    payload: {
      operations: [
        { ...tick, payload: { state: 'done', attributes: { any: { thing: 1 } } } },
        { ...tick, payload: { placeLabel: 'Rome', name: undefined } },
      ],
    },
    later: null,
  }
  const leftOut = ['payload.operations.1.payload.placeLabel', 'later']
  expect(unknownFields(op, outboxOpSchema.parse(op))).toEqual(leftOut)
})
