import { expect, test } from 'vitest'
import { type FendleId, idFrom } from '../ids/recordId'
import { fendleRows, viewOfSearch } from './fendleRows'
import { buildFendleTree, fendlePathLabel } from './fendleTree'

const fendle = (id: string, parentId: string | null = null) => ({
  id: idFrom<FendleId>(id),
  name: id,
  parentId: parentId === null ? null : idFrom(parentId),
})

const tree = buildFendleTree([
  fendle('Home'),
  fendle('Trips'),
  fendle('Kitchen', 'Home'),
  fendle('Juno’s café', 'Kitchen'),
  fendle('Garden', 'Home'),
  fendle('Attic', 'a fendle that is gone'),
  fendle('Trunk', 'Attic'),
  fendle('Feather', 'Egg'),
  fendle('Egg', 'Hen'),
  fendle('Hen', 'Egg'),
])

const drawn = (view: Parameters<typeof fendleRows>[1]) =>
  fendleRows(tree, view).map(({ fendle, depth, hasChildren, isOpen }) => {
    const caret = hasChildren ? (isOpen ? '- ' : '+ ') : ''
    return `${'  '.repeat(depth)}${caret}${fendle.name}`
  })

test('places every fendle, even if its parent is missing or it is in a loop', () => {
  expect(drawn({ isOpen: () => true })).toEqual([
    '- Home',
    '  - Kitchen',
    '    Juno’s café',
    '  Garden',
    'Trips',
    '- Attic',
    '  Trunk',
    '- Hen',
    '  - Egg',
    '    Feather',
  ])
  expect(
    [
      idFrom<FendleId>('Feather'),
      idFrom<FendleId>('Hen'),
      idFrom<FendleId>('Trunk'),
      idFrom<FendleId>('x'),
    ].map((id) => tree.rootOf(id)?.id),
  ).toEqual(['Hen', 'Hen', 'Attic', undefined])
})

test('leaves out hidden fendles, and everything inside hidden or collapsed ones', () => {
  const view = { isOpen: (id: string) => id !== 'Home', isShown: (id: string) => id !== 'Kitchen' }
  expect(drawn(view).slice(0, 2)).toEqual(['+ Home', 'Trips'])
  expect(drawn({ ...view, isOpen: () => true }).slice(0, 3)).toEqual([
    '- Home',
    '  Garden',
    'Trips',
  ])
})

test('shows the path to each match of a search, ignoring case, accents and the kind of apostrophe', () => {
  const view = viewOfSearch(tree, " JUNO'S CAFE ")
  expect(view && drawn(view)).toEqual(['- Home', '  - Kitchen', '    Juno’s café'])
  expect(viewOfSearch(tree, ' ')).toBeNull()
})

test('includes the parent in a fendle’s path', () => {
  expect(['Garden', 'Home', 'Attic', 'x'].map((id) => fendlePathLabel(tree, id))).toEqual([
    'Home › Garden',
    'Home',
    'Attic',
    null,
  ])
})
