import { expect, test } from 'vitest'
import { newId } from '../../ids/recordId'
import type { RecipeContext } from '../../wire/payloads/recipeAction'
import type { RecipeRecordContent } from '../records/recordContents'
import { testChange, testIngredient, testSelection, testVersion } from '../records/testRecords'
import { canMoveToNewReading } from './canMoveToNewReading'

const corrected = (line: string, text: string, version = 'version') =>
  testChange({ type: 'ingredient', id: line, value: testIngredient(line, text) }, version)

const seen = {
  version: testVersion(),
  choice: testSelection({ sourceRevisionId: 'version' }),
  salt: corrected('salt', 'sea salt'),
}
const readAgain = {
  ...seen,
  second: testVersion({ yield: 8 }),
  choice: testSelection({ sourceRevisionId: 'second' }),
  carried: corrected('salt', 'sea salt', 'second'),
}

test.each<[string, Record<string, RecipeRecordContent>, boolean]>([
  ['the source alone', readAgain, true],
  ['the source, to a version kept apart', { ...readAgain, choice: seen.choice }, true],
  ['the same line, by a person', { ...seen, eggs: corrected('eggs', 'duck eggs') }, false],
  [
    'the same line, by a person in the newer reading',
    { ...readAgain, eggs: corrected('eggs', 'duck eggs', 'second') },
    false,
  ],
  ['an earlier correction', { ...readAgain, salt: corrected('salt', 'rock salt') }, false],
])(
  'a correction moves to a newer reading unless somebody changed the recipe: %s',
  (_who, current, expected) => {
    const content = corrected('eggs', 'quail eggs')
    const recipeId = newId()
    const action = {
      recipeId,
      taskPreconditions: [],
      operations: [
        {
          opId: newId(),
          clientUpdatedAt: '',
          entity: 'recipe_record' as const,
          entityId: newId(),
          op: 'upsert' as const,
          payload: { recipeId, expectedRevision: 0, content },
        },
      ],
    }
    expect(canMoveToNewReading(action, contextOf(seen), contextOf(current))).toBe(expected)
  },
)

function contextOf(records: Record<string, RecipeRecordContent>): RecipeContext {
  return {
    name: 'Soup',
    nameStatus: null,
    attributes: {},
    records: Object.entries(records).map(([id, content]) => {
      return { id, revision: 1, content, deleted: false }
    }),
  }
}
