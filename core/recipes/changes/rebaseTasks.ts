import type { StoredRow } from '../../schema/rowTypes'
import type { things } from '../../schema/things'
import { thingFactsOf } from '../../things/thingFacts'
import type { RecipeActionPayload } from '../../wire/payloads/recipeAction'
import {
  type ThingExpectation,
  thingExpectationSchema,
  thingFieldsMatch,
} from '../../wire/payloads/thingExpectation'
import { taskOfRecord } from './recipeActionProblem'

export type Tasks = ReadonlyMap<string, StoredRow<typeof things>>

type Part = RecipeActionPayload['operations'][number]

/**
 * Adapts a refused change to the current tasks, so that it can be sent again. Tasks that were changed since stay as
 * they are, and operations on deleted tasks are dropped, because the person's later decision wins.
 */
export function rebaseTasks(
  { operations, taskPreconditions }: RecipeActionPayload,
  tasks: Tasks,
): Pick<RecipeActionPayload, 'operations' | 'taskPreconditions'> {
  const gone = taskPreconditions
    .filter(({ id, expectedDeleted }) => !expectedDeleted && tasks.get(id)?.deleted_at !== null)
    .map(({ id }) => id as string)
  const current = new Map<string, ThingExpectation>()
  for (const { id, expectedFields } of taskPreconditions) {
    const task = tasks.get(id)
    if (!task || gone.includes(id)) continue
    const facts = thingFactsOf(task)
    if (thingFieldsMatch(facts, expectedFields)) continue
    const fields = Object.keys(expectedFields) as (keyof ThingExpectation)[]
    const asIs = Object.fromEntries(fields.map((field) => [field, facts[field]]))
    current.set(id, thingExpectationSchema.parse(asIs))
  }
  return {
    operations: operations
      .filter((part) => !gone.includes(taskOf(part) ?? ''))
      .map((part) => {
        const expectedFields = part.entity === 'entity' && current.get(part.entityId)
        if (!expectedFields) return part
        // Keeps the task in the change without changing any of its fields.
        return { ...part, op: 'upsert', payload: { kind: 'task', expectedFields } } as const
      }),
    taskPreconditions: taskPreconditions
      .filter(({ id }) => !gone.includes(id))
      .map((expected) => ({
        ...expected,
        expectedFields: current.get(expected.id) ?? expected.expectedFields,
      })),
  }
}

function taskOf(part: Part): string | null {
  if (part.entity === 'recipe_record') return taskOfRecord(part)
  return part.entity === 'item_entity' ? part.payload.entityId : part.entityId
}
