import { expect, test } from 'vitest'
import { newId } from '../../ids/recordId'
import type { RecipeContext } from '../../wire/payloads/recipeAction'
import type { RecipeRecordContent } from '../records/recordContents'
import { testChange, testIngredient, testSelection, testVersion } from '../records/testRecords'
import { canMoveToNewReading } from './canMoveToNewReading'

const corrected = (line: string, text: string, version = 'version') =>
  testChange({ type: 'ingredient', id: line, value: testIngredient(line, text) }, version)

const original = {
  version: testVersion(),
  choice: testSelection({ sourceRevisionId: 'version' }),
  salt: corrected('salt', 'sea salt'),
}
const reread = {
  ...original,
  second: testVersion({ yield: 8 }),
  choice: testSelection({ sourceRevisionId: 'second' }),
  carried: corrected('salt', 'sea salt', 'second'),
}

test.each<[string, Record<string, RecipeRecordContent>, boolean]>([
  ['moves a correction if only the source was read again', reread, true],
  [
    'moves a correction even if the new version hasn’t replaced the one shown',
    { ...reread, choice: original.choice },
    true,
  ],
  [
    'moves a correction if the version was updated because its note was edited',
    { ...original, version: testVersion({ yield: 8 }) },
    true,
  ],
  [
    'doesn’t move a correction if somebody has corrected the same line',
    { ...original, eggs: corrected('eggs', 'duck eggs') },
    false,
  ],
  [
    'doesn’t move a correction if somebody has corrected the same line in the newer reading',
    { ...reread, eggs: corrected('eggs', 'duck eggs', 'second') },
    false,
  ],
  [
    'doesn’t move a correction if another correction has changed',
    { ...reread, salt: corrected('salt', 'rock salt') },
    false,
  ],
])('%s', (_case, current, expected) => {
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
  expect(canMoveToNewReading(action, contextOf(original), contextOf(current))).toBe(expected)
})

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
