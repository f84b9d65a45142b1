import { expect, test } from 'vitest'
import { normalizeDietTags } from './normalizeDietTags'

test('uses one name for each diet', () => {
  const tags = ['Vegan Diet', 'VeganDiet', 'low_sodium', '--Gluten  Free--', 'vegan', ' ', '_-']
  expect(normalizeDietTags(tags)).toEqual(['vegan-diet', 'vegan', 'low-salt', 'gluten-free'])
})
