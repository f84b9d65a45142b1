import { expect, test } from 'vitest'
import { buildFendleIndex, fendlePathFromIndex, walkBreadcrumb } from './fendlePaths'

const index = buildFendleIndex([
  { id: 'home', name: 'Home', parentId: null },
  { id: 'kitchen', name: 'Kitchen', parentId: 'home' },
  { id: 'shelf', name: 'Shelf', parentId: 'kitchen' },
  { id: 'below deleted', name: 'Trunk', parentId: 'attic' },
  { id: 'egg', name: 'Egg', parentId: 'hen' },
  { id: 'hen', name: 'Hen', parentId: 'egg' },
])

test.each([
  ['shelf', ['Home', 'Kitchen', 'Shelf']],
  ['below deleted', ['Trunk']],
  ['egg', ['Hen', 'Egg']],
  ['unknown', []],
])('the way to %s', (id, names) => {
  expect(walkBreadcrumb(index, id).map(({ name }) => name)).toEqual(names)
})

test('a path tells the top fendle and the last name', () => {
  expect(fendlePathFromIndex(index, 'shelf')).toEqual({ rootFendleId: 'home', leafName: 'Shelf' })
  expect(fendlePathFromIndex(index, 'unknown')).toEqual({ rootFendleId: null, leafName: null })
})
