import { expect, test } from 'vitest'
import { mergedNote } from './mergedNote'

const note = (content: string, changedAt = '2026-03-01') => ({
  title: null,
  content,
  sourceUrl: null,
  changedAt,
})
const draftedAt = '2026-03-02'

test.each([
  ['both texts', 'Soil', 'Seeds', null, 'Soil\n\nSeeds'],
  ['one that has the other', 'Soil and seeds', 'seeds', null, 'Soil and seeds'],
  ['a draft with all lines', 'Soil', ' Seeds\n', 'Garden\nSeeds\nSoil', 'Garden\nSeeds\nSoil'],
  ['a draft that lost a line', 'Soil\nWorms', 'Seeds', 'Soil\nSeeds', 'Soil\nWorms\n\nSeeds'],
])('%s', (_name, one, other, draft, merged) => {
  const drafted = draft === null ? null : { title: null, content: draft, draftedAt }
  expect(mergedNote(note(one), note(other), drafted).content).toBe(merged)
})

test('a draft from before the last change counts no more', () => {
  const draft = { title: null, content: 'Soil\nSeeds', draftedAt }
  expect(mergedNote(note('Soil'), note('Seeds', '2026-03-03'), draft).content).toBe('Soil\n\nSeeds')
})
