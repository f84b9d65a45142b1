import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import { buildFendleIndex, pathToFendle } from './fendlePaths'

const index = buildFendleIndex([
  { id: idFrom('home'), name: 'Home', parentId: null },
  { id: idFrom('kitchen'), name: 'Kitchen', parentId: idFrom('home') },
  { id: idFrom('shelf'), name: 'Shelf', parentId: idFrom('kitchen') },
  { id: idFrom('below deleted'), name: 'Trunk', parentId: idFrom('attic') },
  { id: idFrom('egg'), name: 'Egg', parentId: idFrom('hen') },
  { id: idFrom('hen'), name: 'Hen', parentId: idFrom('egg') },
])

test.each([
  ['shelf', ['Home', 'Kitchen', 'Shelf']],
  ['below deleted', ['Trunk']],
  ['egg', ['Hen', 'Egg']],
  ['unknown', []],
])('finds the path to %s', (id, names) => {
  expect(pathToFendle(index, idFrom(id)).map(({ name }) => name)).toEqual(names)
})
