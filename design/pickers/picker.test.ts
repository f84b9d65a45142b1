import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { stationPigment } from '../colour/fendleColour'
import { fendleFilterRows, type PickerNode, type PickerRoot } from './fendleFilterRows'
import { noFendleMatchLine } from './pickerSearch'

const node = (name: string, rest: Partial<PickerNode> = {}): PickerNode => ({
  id: idFrom<FendleId>(name),
  name,
  count: 1,
  selected: false,
  ...rest,
})
const moss = stationPigment('moss')
const tree: PickerRoot[] = [
  {
    ...node('A', {
      children: [node('B', { expanded: false, children: [node('Café')] }), node('D')],
    }),
    pigment: moss,
  },
  { ...node('E', { children: [node('F')] }), pigment: null },
]

test('the tree leaves out what is inside collapsed fendles', () => {
  const rows = fendleFilterRows(tree, '  ')
  expect(rows.map(({ name, depth, hasChildren }) => [name, depth, hasChildren])).toEqual([
    ['A', 0, true],
    ['B', 1, true],
    ['D', 1, false],
    ['E', 0, true],
    ['F', 1, false],
  ])
  expect(rows.map(({ parentName }) => parentName)).toEqual([null, null, null, null, null])
})

test('a search also finds fendles inside collapsed ones, and shows their parents', () => {
  expect(fendleFilterRows(tree, ' cafe ')).toMatchObject([
    { name: 'Café', depth: 0, hasChildren: false, parentName: 'B', path: 'A / B / Café' },
  ])
})

test('nested fendles use the colour of their top-level fendle', () => {
  const colours = fendleFilterRows(tree).map(({ squareColor }) => squareColor)
  const { fill, subFendleTint } = moss
  expect(colours).toEqual([fill, subFendleTint, subFendleTint, null, null])
})

test('a search without results repeats what was typed', () => {
  expect(noFendleMatchLine(' Garden ')).toBe('No fendle called “Garden”')
})
