import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import type { LibrarianAct } from '../wire/librarian'
import { NO_FACTS } from './describeAct'
import { buildPlanTree, planTotals } from './planTree'

type Payload = { fendleKey?: string; name?: string; itemIds?: string[]; [field: string]: unknown }

const act = (opType: string, payload: Payload, status = 'proposed') => {
  const { fendleKey, name = '', itemIds = [] } = payload
  const facts = { ...NO_FACTS, name, notes: itemIds.length }
  return { id: `act ${fendleKey}`, opType, payload, status, summary: '', facts } as LibrarianAct
}

const fendle = (id: string, parentId: string | null) => ({
  id: idFrom(id),
  name: id.toUpperCase(),
  parentId: parentId === null ? null : idFrom(parentId),
})

const lines = (acts: LibrarianAct[], fendles: ReturnType<typeof fendle>[] = []) =>
  buildPlanTree(acts, fendles).nodes.map(({ name, level, total }) => `${name} ${level} ${total}`)

const notes = (count: number) => Array.from({ length: count }, (_, index) => `note ${index}`)

const home = act('create_category', { fendleKey: 'home', name: 'Home' })
const plants = act('file_cluster', {
  fendleKey: 'plants',
  name: 'Plants',
  parentFendleKey: 'home',
  itemIds: notes(3),
})
const intoC = (itemIds: string[]) =>
  act('file_cluster', { filesIntoExisting: true, existingCategoryId: 'c', itemIds })

test.each([
  [
    'a fendle also counts the notes of the fendles in it',
    [home, plants],
    [],
    ['Home 0 3', 'Plants 1 3'],
  ],
  ['a fendle that two acts create is listed once', [plants, plants], [], ['Plants 0 3']],
  [
    'an existing fendle is listed with its parents, and several acts can add notes to it',
    [intoC(notes(2)), intoC(['another'])],
    [fendle('c', 'b'), fendle('b', 'a'), fendle('a', null), fendle('untouched', null)],
    ['A 0 3', 'B 1 3', 'C 2 3'],
  ],
  [
    'fendles that contain each other are still listed',
    [intoC(notes(2))],
    [fendle('c', 'b'), fendle('b', 'c')],
    ['B 0 2', 'C 1 2'],
  ],
  ['a fendle that was deleted is still listed', [intoC(notes(1))], [], ['A deleted fendle 0 1']],
  [
    'a new fendle can be inside an existing one',
    [act('file_cluster', { fendleKey: 'x', name: 'X', parentId: 'a', itemIds: notes(1) })],
    [fendle('a', null)],
    ['A 0 1', 'X 1 1'],
  ],
])('%s', (_, acts, fendles, expected) => {
  expect(lines(acts, fendles)).toEqual(expected)
})

test('lists notes without a fitting fendle separately, and ignores undone acts', () => {
  const unfile = (itemIds: string[], status?: string) => act('unfile_items', { itemIds }, status)
  const acts = [unfile(notes(2)), unfile(notes(5), 'undone'), unfile(['done'], 'applied')]
  expect(buildPlanTree(acts)).toEqual({
    nodes: [],
    unfiled: { own: 3, noteIds: [...notes(2), 'done'] },
  })
  expect(buildPlanTree([unfile([])]).unfiled).toBeNull()
})

test('counts top-level fendles that contain others (“families”), all other fendles, and notes', () => {
  const tree = buildPlanTree([home, plants, intoC(notes(4))], [fendle('c', null)])
  expect(planTotals(tree)).toEqual({ families: 1, fendles: 2, notes: 7 })
})
