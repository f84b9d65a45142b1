import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import type { FendleSort } from '@fendles/app/parts/fendles/fendleSorts'
import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { type BrowserLibrary, browserLevel, hasFendles } from './browserLevel'
import { selectionIn } from './browserSelection'

const fendle = (name: string, parentId: string | null = null): Fendle => ({
  id: idFrom<FendleId>(name),
  name,
  parentId: parentId === null ? null : idFrom(parentId),
  description: null,
  color: null,
  icon: null,
  sortOrder: 0,
  pinnedAt: null,
})

const tree = buildFendleTree([
  fendle('Trip 10'),
  fendle('Home'),
  fendle('trip 2'),
  fendle('Empty'),
  fendle('Bare'),
  fendle('Void'),
  fendle('Attic', 'Home'),
  fendle('Box', 'Attic'),
  fendle('Cafés nearby', 'Box'),
  fendle('Kitchen', 'Home'),
  fendle('Café corner', 'Kitchen'),
])
const counts = new Map([
  ['Trip 10', 2],
  ['Home', 7],
  ['trip 2', 2],
  ['Empty', 0],
  ['Bare', 0],
])
const library: BrowserLibrary = { tree, counts, inUse: new Set() }
const top = { parentId: null, query: '', sort: 'mine', isFoldOpen: false } as const

const names = (rows: readonly Fendle[]) => rows.map(({ name }) => name).join(', ')

test.each<[FendleSort, string]>([
  ['mine', 'Trip 10, Home, trip 2, Empty, Bare, Void'],
  ['az', 'Bare, Empty, Home, trip 2, Trip 10, Void'],
  ['za', 'Void, Trip 10, trip 2, Home, Empty, Bare'],
  ['most-notes', 'Home, trip 2, Trip 10, Bare, Empty, Void'],
  ['fewest-notes', 'Bare, Empty, trip 2, Trip 10, Home, Void'],
])('sorts fendles in the order “%s”', (sort, order) => {
  expect(names(browserLevel(library, { ...top, sort }).rows)).toBe(order)
})

test.each([
  ['counts as empty until its notes have been counted', [], false],
  ['counts as empty without notes', [0], false],
  ['doesn’t count as empty with a note', [1], true],
])('a library with only the Inbox %s', (_rule, inbox, isFilled) => {
  const counts = new Map(inbox.map((count) => ['Inbox', count]))
  const inboxAlone = buildFendleTree([fendle('Inbox')])
  expect(hasFendles({ ...library, tree: inboxAlone, counts })).toBe(isFilled)
})

test('a search shows the path to the closest match below each fendle', () => {
  const { rows, matchPaths } = browserLevel(library, { ...top, query: ' CAFE ' })
  expect(names(rows)).toBe('Home')
  expect(names(matchPaths.get('Home') ?? [])).toBe('Kitchen, Café corner')
  const inside = browserLevel(library, { ...top, parentId: idFrom('Kitchen'), query: 'cafe' })
  expect([names(inside.rows), inside.matchPaths.size]).toEqual(['Café corner', 0])
})

test('folds away three or more empty fendles that aren’t in use, but never all fendles of a level', () => {
  const counted = new Map(counts).set('Void', 0)
  const level = (more: object, view: object = {}) => {
    const { rows, emptyFold } = browserLevel({ ...library, ...more }, { ...top, ...view })
    return `${names(rows)} +${emptyFold.count}`
  }
  expect(level({ counts: counted })).toBe('Trip 10, Home, trip 2 +3')
  expect(level({ counts: counted }, { isFoldOpen: true })).toBe(
    'Trip 10, Home, trip 2, Empty, Bare, Void +3',
  )
  expect(level({ counts: counted }, { query: 'v' })).toBe('Void +0')
  expect(level({ counts: counted, inUse: new Set(['Void']) })).toMatch(/Void \+0$/)
  const allEmpty = new Map([...tree.byId.keys()].map((id) => [id, 0]))
  expect(level({ counts: allEmpty })).toMatch(/Void \+0$/)
})

test.each([
  ['stays on a row that is still there', 'Home', '', ['Trip 10', 'Home'], 'Home'],
  ['moves to the neighbour of a deleted fendle', 'Gone', '', ['Trip 10', 'Home', 'Gone'], 'Home'],
  ['is the first row at the start', null, '', [], 'Trip 10'],
  [
    'is the first row that a search finds',
    'Empty',
    'trip',
    ['Trip 10', 'trip 2', 'Empty'],
    'Trip 10',
  ],
  ['stays during a search without results', 'Home', 'x', ['Home'], 'Home'],
])('the selection %s', (_what, selectedId, query, rowIds, selected) => {
  const level = browserLevel(library, { ...top, query })
  const before = {
    selectedId: selectedId === null ? null : idFrom(selectedId),
    rowIds: rowIds.map((id) => idFrom(id)),
  }
  expect(selectionIn(level, before)).toBe(selected)
})
