import { expect, test } from 'vitest'
import { neutrals } from '../basePalette'
import { stationPigment } from '../colour/fendleColour'
import { fendleFilterRows, type PickerNode, type PickerRoot } from './fendleFilterRows'
import {
  fendlePickerSheetHeight,
  fendlePickerShowsAllRow,
  noFendleMatchLine,
  pickerRowHeight,
} from './pickerLayout'

const node = (name: string, rest: Partial<PickerNode> = {}): PickerNode => ({
  id: name,
  name,
  count: 1,
  selected: false,
  ...rest,
})
const moss = stationPigment('moss')
const tree: PickerRoot[] = [
  {
    ...node('A', { children: [node('B', { expanded: false, children: [node('C')] }), node('D')] }),
    pigment: moss,
  },
  { ...node('E', { children: [node('F')] }), pigment: null },
]

test('the tree view leaves out what is collapsed', () => {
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

test('a search finds collapsed fendles and says where they are', () => {
  expect(fendleFilterRows(tree, ' c ')).toMatchObject([
    { name: 'C', depth: 0, hasChildren: false, parentName: 'B', path: 'A / B / C' },
  ])
})

test('squares take their colours from the root', () => {
  const colours = fendleFilterRows(tree).map(({ squareColor }) => squareColor)
  const { pigment, subFendleTint } = moss
  const { stone } = neutrals
  expect(colours).toEqual([pigment, subFendleTint, subFendleTint, stone, stone])
})

test.each([
  [1, 40],
  [0.8, 40],
  [Number.NaN, 40],
  [1.35, 47],
  [2, 60],
])('at text size %d a row is %d high', (fontScale, height) => {
  expect(pickerRowHeight(fontScale)).toBe(height)
})

test('a sheet keeps room for the line that says nothing was found', () => {
  const sheet = {
    topChrome: 76,
    showsSearch: true,
    searchHeight: 52,
    rowHeight: 40,
    bottomPad: 16,
    bottomInset: 34,
    maxHeight: 300.4,
  }
  expect(fendlePickerSheetHeight({ ...sheet, rowCount: 0 })).toBe(218)
  expect(fendlePickerSheetHeight({ ...sheet, rowCount: 2, showsSearch: false })).toBe(206)
  expect(fendlePickerSheetHeight({ ...sheet, rowCount: 20 })).toBe(300)
  expect(noFendleMatchLine(' Garden ')).toBe('No fendle called “Garden”')
  expect([fendlePickerShowsAllRow(true, ' '), fendlePickerShowsAllRow(true, 'a')]).toEqual([
    true,
    false,
  ])
})
