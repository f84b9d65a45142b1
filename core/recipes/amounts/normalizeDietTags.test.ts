import { expect, test } from 'vitest'
import { normalizeDietTags } from './normalizeDietTags'

test('replaces other names of known diets, keeps unknown ones, and drops duplicates', () => {
  const tags = ['Low Histamine', 'VeganDiet', 'low_sodium', '--Gluten  Free--', 'vegan', ' ', '_-']
  expect(normalizeDietTags(tags)).toEqual(['low-histamine', 'vegan', 'low-salt', 'gluten-free'])
})
