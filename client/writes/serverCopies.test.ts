import { type FreeId, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { openTestLibrary } from '../database/testLibrary'
import { parseWireOp } from './operations'
import { rowsTouchedByOp } from './rowsTouchedByOp'
import { markRowsForServerCopy } from './serverCopies'

const [a, b, c] = [newId(), newId(), newId()].sort() as [FreeId, FreeId, FreeId]
const stamp = { opId: newId(), clientUpdatedAt: '2026-01-01T10:00:00.000000Z' }
const upsert = (entity: string, entityId: string, payload: object) =>
  parseWireOp({ ...stamp, op: 'upsert', entity, entityId, payload })

test.each([
  ['note_pair', a, { otherItemId: b, kind: 'linked' }, [`note_pairs ${a}/${b}`]],
  ['note_pair', b, { otherItemId: a, kind: 'linked' }, [`note_pairs ${a}/${b}`]],
  ['item_entity', a, { entityId: b }, [`item_entities ${a}/${b}`]],
  ['account_layout', a, { name: 'home', value: {} }, [`account_layouts ${a}/home`]],
  [
    'correction',
    a,
    { field: 'categories', itemId: a, itemContent: '', oldValue: [b], newValue: [c] },
    [`items ${a}`, `item_categories ${a}/${b}`, `item_categories ${a}/${c}`],
  ],
  ['suggestion_decision', a, { status: 'accepted' }, [`category_suggestions ${a}`]],
  [
    'task_action',
    a,
    {
      operations: [
        { ...stamp, entity: 'entity', entityId: a, op: 'upsert', payload: { state: 'done' } },
        { ...stamp, entity: 'item', entityId: c, op: 'upsert', payload: { content: '[x] a' } },
      ],
    },
    [`entities ${a}`, `items ${c}`],
  ],
  [
    'shopping_change',
    a,
    { writes: [{ table: 'shopping_lines', op: 'delete', id: b }] },
    [`shopping_lines ${b}`],
  ],
])('finds the rows that an operation on %s changes', (entity, entityId, payload, rows) => {
  const touched = rowsTouchedByOp(upsert(entity, entityId, payload))
  expect(touched.map(({ table, id }) => `${table} ${id}`)).toEqual(rows)
})

test('asks for the server’s copy of a row only once', async () => {
  const db = await openTestLibrary()
  const rows = [
    { table: 'items', id: a },
    { table: 'items', id: a },
  ]
  await db.writeTransaction((tx) => markRowsForServerCopy(tx, rows))
  expect(await db.getAll(Sql`SELECT row_type, row_id FROM ps_updated_rows`)).toEqual([
    { row_type: 'items', row_id: a },
  ])
  await db.close()
})
