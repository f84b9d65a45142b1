import { expect, test } from 'vitest'
import { idFrom, type ThingId } from '../../ids/recordId'
import type { RecipeActionPayload, RecipeContext } from '../../wire/payloads/recipeAction'
import { recipeContextAllowsChange, recipeContextsEqual } from './recipeContext'

const selection = record('b', { kind: 'selection', batchScale: 1, portion: null })
const expected = context(selection)
// A repair reads a recipe again with better rules and replaces the old version.
const unfinished = record('c', { kind: 'recipe_repair', status: 'running' })
const finished = record('c', { kind: 'recipe_repair', status: 'ready', result: { title: 'Soup' } })
const correction = record('d', { kind: 'personal_change' })

test('compares contexts regardless of the order of records and keys', () => {
  const reordered = record('b', { portion: null, batchScale: 1, kind: 'selection' })
  expect(recipeContextsEqual(context(correction, selection), context(reordered, correction))).toBe(
    true,
  )
  expect(recipeContextsEqual(expected, context({ ...selection, deleted: true }))).toBe(false)
})

test.each<[string, string[], RecipeContext]>([
  ['allows any change while the recipe is the same', ['selection', 'planned_task'], expected],
  [
    'allows any change after an unfinished repair',
    ['selection', 'planned_task'],
    context(selection, unfinished),
  ],
  [
    'allows choosing servings, but not planning a task, after a finished repair',
    ['selection'],
    context(selection, finished),
  ],
  [
    'allows any change after a repair was deleted',
    ['selection', 'planned_task'],
    context(selection, { ...finished, deleted: true }),
  ],
  [
    'allows any change after an ingredient was automatically matched with a food',
    ['selection', 'planned_task'],
    context(selection, food('automatic')),
  ],
  [
    'refuses all changes after the person chose a food for an ingredient',
    [],
    context(selection, food('person')),
  ],
  ['refuses all changes after the person corrected the recipe', [], context(selection, correction)],
])('%s', (_what, fitting, current) => {
  const allowed = ['selection', 'planned_task'].filter((kind) =>
    recipeContextAllowsChange(action(kind), expected, current),
  )
  expect(allowed).toEqual(fitting)
})

function context(...records: RecipeContext['records']): RecipeContext {
  return { name: 'Soup', nameStatus: null, attributes: {}, records }
}

function record(id: string, content: RecipeContext['records'][number]['content']) {
  return { id, revision: 1, content, deleted: false }
}

function food(foodOrigin: string) {
  return record('e', { kind: 'nutrition_evidence', foodOrigin })
}

function action(kind: string): RecipeActionPayload {
  const payload = { recipeId: idFrom<ThingId>('a'), expectedRevision: 0, content: { kind } }
  const stamp = { opId: 'o', entityId: 'r', clientUpdatedAt: '2026-01-01T00:00:00Z' }
  const operation = { ...stamp, entity: 'recipe_record', op: 'upsert', payload } as const
  return { recipeId: idFrom('a'), taskPreconditions: [], operations: [operation] }
}
