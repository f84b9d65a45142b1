import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import { buildFendleIndex, pathToFendle } from './fendlePaths'

const index = buildFendleIndex([
  { id: idFrom('home'), name: 'Home', parentId: null },
  { id: idFrom('kitchen'), name: 'Kitchen', parentId: idFrom('home') },
  { id: idFrom('shelf'), name: 'Shelf', parentId: idFrom('kitchen') },
  { id: idFrom('trunk'), name: 'Trunk', parentId: idFrom('attic') },
  { id: idFrom('egg'), name: 'Egg', parentId: idFrom('hen') },
  { id: idFrom('hen'), name: 'Hen', parentId: idFrom('egg') },
])

test.each([
  ['a fendle inside others', 'shelf', ['Home', 'Kitchen', 'Shelf']],
  ['a fendle whose parent was deleted', 'trunk', ['Trunk']],
  ['one of two fendles inside each other', 'egg', ['Hen', 'Egg']],
  ['an unknown fendle', 'unknown', []],
])('the path to $0 is $2', (_case, id, names) => {
  expect(pathToFendle(index, idFrom(id)).map(({ name }) => name)).toEqual(names)
})
