import { newId } from '@fendles/core/ids/recordId'
import { recipeContextOf } from '@fendles/core/recipes/records/recipeContext'
import {
  testAmount,
  testChange,
  testFood,
  testOccurrence,
  testSelection,
  testSession,
} from '@fendles/core/recipes/records/testRecords'
import { recipe_records, shopping_lines, shopping_recipes } from '@fendles/core/schema/recipeTables'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'
import {
  minutesFromNow,
  openTestAccount,
  type TestAccount,
  type TestOp,
  thingOp,
} from './testAccount'

let server: TestServer
let anna: TestAccount
let [recipe, record] = ['', '']

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())
beforeEach(async () => {
  anna = await openTestAccount(server)
  ;[recipe, record] = [newId(), newId()]
  await anna.push(thingOp(recipe, { name: 'Soup', kind: 'recipe' }))
})

test('accepts only changes that are based on the latest revision', async () => {
  const write = (expectedRevision: number, batchScale: number, op: TestOp['op'] = 'upsert') =>
    recordOp(testSelection({ batchScale }), { expectedRevision, op })
  const outcomes = await anna.outcomes(
    write(0, 1),
    write(0, 2),
    write(1, 3, 'delete'),
    write(2, 4),
    // Only the server writes versions.
    recordOp({ kind: 'source_revision' }, { expectedRevision: 3 }),
  )
  expect(outcomes).toEqual(['applied', 'entity_changed', 'applied', 'applied', 'not_valid'])
  expect(anna.rows.find(recipe_records, record)).toMatchObject({
    content: JSON.stringify(testSelection({ batchScale: 4 })),
    revision: 3,
    deleted_at: null,
  })
})

test('deletes a cooking record only if its text hasn’t changed since the person saw it', async () => {
  const made = (note: string | null) => testOccurrence({ note })
  // The expected revision doesn't matter, because the server compares the record with `seen`.
  const change = (op: TestOp['op'], seen: object | null, note: string | null = null): TestOp => {
    const { payload, ...rest } = recordOp(made(note), { expectedRevision: 7, op })
    return { ...rest, payload: { ...payload, seen } }
  }
  const remove = (note: string | null) => change('delete', { fields: made(note), deleted: false })
  const write = (note: string) => change('upsert', { fields: { note: null }, deleted: false }, note)
  const outcomes = await anna.outcomes(
    change('upsert', null),
    write('Too dry'),
    remove(null),
    remove('Too dry'),
    remove('Too dry'),
    write('Too wet'),
  )
  const refused = 'entity_changed'
  expect(outcomes).toEqual(['applied', 'applied', refused, 'applied', 'stale', refused])
})

test('keeps what two offline devices typed into a recipe without versions', async () => {
  const seen = { steps: ['Mix.', 'Fry.'] }
  const type = (...steps: string[]) =>
    thingOp(recipe, { attributes: { steps }, expectedFields: { attributes: seen } })
  await anna.push(thingOp(recipe, { attributes: seen, expectedFields: { attributes: {} } }))
  await anna.push(type('Mix.', 'Fry.', 'Eat.'), type('Fry slowly.', 'Mix.'))
  const { attributes } = anna.rows.find(things, recipe) ?? expect.unreachable()
  expect(JSON.parse(attributes)).toEqual({ steps: ['Fry slowly.', 'Mix.', 'Eat.'] })
})

test('keeps what two devices changed in the same cook, and both notes if both finish it', async () => {
  const change = (content: object, seen: object | null): TestOp => {
    const { payload, ...rest } = recordOp(content, { expectedRevision: 0 })
    return { ...rest, payload: { ...payload, seen } }
  }
  const stored = () => JSON.parse(anna.rows.find(recipe_records, record)?.content ?? '')
  const more = (value: number) => testChange({ type: 'yield', value })
  const withChanges = (...values: number[]) =>
    testSession({ sessionChanges: values.map(more), sessionChangesRevision: values.length })
  const seen = (...values: number[]) => {
    const { sessionChanges, sessionChangesRevision } = withChanges(...values)
    return { fields: { sessionChanges, sessionChangesRevision }, deleted: false }
  }
  await anna.push(
    change(withChanges(1), null),
    change(withChanges(1, 2), seen(1)),
    change(withChanges(1, 3), seen(1)),
    change(withChanges(1, 3, 4), seen(1, 3)),
  )
  expect(stored()).toMatchObject(withChanges(1, 2, 3, 4))

  record = newId()
  const finish = (note: string | null) => change(testOccurrence({ note }), null)
  // The recipe was made once, so the device must not count it again.
  expect(await anna.outcomes(finish('Too dry'), finish(null), finish('More salt'))).toEqual([
    'applied',
    'stale',
    'stale',
  ])
  expect(stored().note).toBe('Too dry\nMore salt')
})

test.each([
  ['before', ['person', 'automatic'], ['applied', 'entity_changed']],
  ['after', ['automatic', 'person'], ['applied', 'applied']],
] as const)(
  'keeps the food that a person chose for an ingredient %s another device chose one automatically',
  async (_order, origins, expected) => {
    const thing = anna.rows.find(things, recipe) ?? expect.unreachable()
    const recipePrecondition = recipeContextOf(thing, [])
    const choose = (foodOrigin: 'person' | 'automatic'): TestOp => ({
      entity: 'recipe_action',
      entityId: recipe,
      payload: {
        recipeId: recipe,
        recipePrecondition,
        taskPreconditions: [],
        operations: [inner(recordOp(testFood({ foodOrigin }), { expectedRevision: 0 }))],
      },
    })
    expect(await anna.outcomes(...origins.map(choose))).toEqual(expected)
    const { content } = anna.rows.find(recipe_records, record) ?? {}
    expect(JSON.parse(content ?? 'null')).toMatchObject({ foodOrigin: 'person' })
  },
)

test('changes a recipe together with its task or not at all', async () => {
  const task = newId()
  const planned = { kind: 'planned_task', sourceRevisionId: 'version', taskId: task }
  const plan = (taskPreconditions: object[], name: string): TestOp => ({
    entity: 'recipe_action',
    entityId: recipe,
    payload: {
      recipeId: recipe,
      taskPreconditions,
      operations: [
        inner(recordOp(planned, { expectedRevision: 0 })),
        inner(thingOp(task, { name, kind: 'task' })),
      ],
    },
  })
  const missing = [{ id: task, expectedFields: { name: 'Cook' } }]
  expect(await anna.outcomes(plan(missing, 'Cook'), plan([], 'Cook'))).toEqual([
    'entity_changed',
    'applied',
  ])
  // The record already exists, so the whole action is refused and the task keeps its name.
  expect(await anna.outcomes(plan([], 'Bake'))).toEqual(['entity_changed'])
  expect(anna.rows.find(things, task)?.name).toBe('Cook')

  const rename = inner(thingOp(task, { name: 'Bake' }))
  const payload = { recipeId: recipe, taskPreconditions: [], operations: [rename] }
  const withoutPrecondition: TestOp = { entity: 'recipe_action', entityId: recipe, payload }
  expect(await anna.outcomes(withoutPrecondition)).toEqual(['not_valid'])
})

test('fills in defaults for new shopping rows, and refuses incomplete ones', async () => {
  const [line, listed] = [newId(), newId()]
  const outcomes = await anna.outcomes(
    shoppingChange(
      upsert('shopping_recipes', listed, { recipeId: recipe, title: 'Soup' }),
      upsert('shopping_lines', line, { name: 'Milk', unit: 'l' }),
      upsert('shopping_lines', line, { nameBy: 'person' }),
    ),
    shoppingChange({ table: 'shopping_recipes', op: 'delete', id: listed }),
    shoppingChange(upsert('shopping_lines', newId(), { tickedAt: null })),
  )
  expect(outcomes).toEqual(['applied', 'applied', 'not_valid'])
  expect(anna.rows.find(shopping_lines, line)).toMatchObject({
    name: 'Milk',
    name_by: 'person',
    aisle_by: 'model',
    revision: 0,
  })
  const { user_id, scale, deleted_at } = anna.rows.find(shopping_recipes, listed) ?? {}
  expect([user_id, scale, typeof deleted_at]).toEqual([anna.userId, 1, 'string'])
})

test('accepts a ticked shopping line from a device that rounds the scale of a recipe', async () => {
  const [listed, line, source] = [newId(), newId(), newId()]
  const leeks = { lineId: line, shoppingRecipeId: listed, amount: testAmount('3', 3) }
  const added = shoppingChange(
    upsert('shopping_recipes', listed, { recipeId: recipe, title: 'Soup', scale: 4 / 3 }),
    upsert('shopping_lines', line, { name: 'Leeks' }),
    upsert('shopping_sources', source, { ...leeks, originalText: '3 leeks' }),
  )
  const tick = shoppingChange(upsert('shopping_lines', line, { tickedAt: minutesFromNow(0) }))
  const seen = [
    { id: listed, changedAt: null, scale: 1.33333333333333 },
    { id: line, changedAt: null },
    { id: source, changedAt: null, lineId: line },
  ]
  await anna.push(added, { ...tick, payload: { ...tick.payload, seen } })
  expect(anna.rows.find(shopping_lines, line)?.ticked_at).toEqual(expect.any(String))
})

const shoppingChange = (...writes: object[]) => ({
  entity: 'shopping_change',
  entityId: newId(),
  payload: { writes },
})
const upsert = (table: string, id: string, fields: object) => ({ table, op: 'upsert', id, fields })

function recordOp(
  content: object,
  { expectedRevision, op = 'upsert' }: { expectedRevision: number; op?: TestOp['op'] },
): TestOp {
  const payload = { recipeId: recipe, expectedRevision, content }
  return { entity: 'recipe_record', entityId: record, op, payload }
}

function inner(op: TestOp) {
  return { opId: newId(), op: 'upsert', clientUpdatedAt: minutesFromNow(0), ...op }
}
