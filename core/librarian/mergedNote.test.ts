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
  ['joins two texts', 'Soil', 'Seeds', null, 'Soil\n\nSeeds'],
  ['keeps only the text that contains the other', 'Soil\nSeeds', 'Seeds', null, 'Soil\nSeeds'],
  [
    'keeps the line “milk” although “milkshake” contains it',
    'Strawberry milkshake',
    'milk',
    null,
    'Strawberry milkshake\n\nmilk',
  ],
  [
    'uses a draft that has all lines',
    'Soil',
    ' Seeds\n',
    'Garden\nSeeds\nSoil',
    'Garden\nSeeds\nSoil',
  ],
  [
    'ignores a draft that lost a line',
    'Soil\nWorms',
    'Seeds',
    'Soil\nSeeds',
    'Soil\nWorms\n\nSeeds',
  ],
])('%s', (_name, one, other, draft, merged) => {
  const drafted = draft === null ? null : { title: null, content: draft, draftedAt }
  expect(mergedNote(note(one), note(other), drafted).content).toBe(merged)
})

test('ignores a draft that is older than the last change', () => {
  const draft = { title: null, content: 'Soil\nSeeds', draftedAt }
  expect(mergedNote(note('Soil'), note('Seeds', '2026-03-03'), draft).content).toBe('Soil\n\nSeeds')
})

test.each([
  ['Door code 4711', 'Second floor', 'Artemide\n\nDoor code 4711\nSecond floor'],
  ['Passport ends on 12 March', ' ', 'Artemide\n\nPassport ends on 12 March'],
  // Directly below text, Markdown doesn't recognize a list that begins with 24.
  ['Days', '24. Dezember', 'Artemide\n\nDays\n\n24. Dezember'],
])('keeps the title “%s” of the note that is merged into the other', (title, content, merged) => {
  const rome = { ...note('Artemide'), title: 'Rome' }
  const folded = { ...note(content), title }
  expect(mergedNote(rome, folded, null)).toEqual({ title: 'Rome', content: merged })
})

test('doesn’t add a title that differs only in case', () => {
  const rome = { ...note('Artemide'), title: 'Rome' }
  const merged = mergedNote(rome, { ...rome, title: 'rome' }, null)
  expect(merged).toEqual({ title: 'Rome', content: 'Artemide' })
})

test('ignores a draft that lost a title', () => {
  const door = { ...note('Second floor'), title: 'Door code' }
  const draft = { title: null, content: 'Second floor\nSoil', draftedAt }
  expect(mergedNote(note('Soil'), door, draft).title).toBe('Door code')
})
