/*
 * Checks that the record schema refuses content beyond its limits or with mismatched ids, and that
 * it keeps fields it doesn't know.
 */
import { expect, test } from 'vitest'
import { recipeRecordContentSchema } from './recordContents'
import { testAmount, testChange, testIngredient, testStep, testVersion } from './testRecords'

const salt = testIngredient('salt', 'salt')

// `JSON.parse('1e999')` gives Infinity, so even valid JSON can contain a number that the schema
// must refuse.
test.each<[string, object]>([
  ['an infinite yield', testVersion({ yield: JSON.parse('1e999') })],
  [
    'an absurdly large amount',
    testVersion({ ingredients: [{ ...salt, amount: testAmount('', 1e300) }] }),
  ],
  ['ten thousand lines', testVersion({ ingredients: Array.from({ length: 10_000 }, () => salt) })],
  ['a step of a million characters', testVersion({ steps: [testStep('a', 'x'.repeat(1e6))] })],
  [
    'a changed line that has the id of another line',
    testChange({ type: 'ingredient', id: 'oil', value: salt }),
  ],
  ['an unknown kind', { kind: 'toString' }],
])('refuses a record with %s', (_what, content) => {
  expect(recipeRecordContentSchema.safeParse(content).success).toBe(false)
})

test('keeps fields from newer apps when a record is written back', () => {
  // Unknown fields are tested both inside a line and on the record, because each nested schema has
  // to keep them itself.
  const newer = testVersion({ ingredients: [{ ...salt, season: 'winter' } as typeof salt] })
  expect(recipeRecordContentSchema.parse({ ...newer, rating: 5 })).toEqual({ ...newer, rating: 5 })
})
