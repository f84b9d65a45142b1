import { expect, test } from 'vitest'
import { normalizeDietTags } from './normalizeDietTags'

test('replaces other names of known diets, and drops duplicates', () => {
  const tags = ['Vegan Diet', 'VeganDiet', 'low_sodium', '--Gluten  Free--', 'vegan', ' ', '_-']
  expect(normalizeDietTags(tags)).toEqual(['vegan-diet', 'vegan', 'low-salt', 'gluten-free'])
})
