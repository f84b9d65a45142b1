import { expect, test } from 'vitest'
import { type FendleId, idFrom } from '../ids/recordId'
import { FENDLE_STATION_PIGMENTS } from './colour'
import { fendleColourLabel, moveColourLine, newFendleColourLabel } from './colourWording'
import { deleteFendleQuestion } from './deleteFendleQuestion'
import { buildFendleTree } from './fendleTree'
import { FENDLE_STATIONS } from './stations'

const fendle = (id: string, parentId: string | null, color: string | null = null) => ({
  id: idFrom<FendleId>(id),
  name: id,
  parentId: parentId === null ? null : idFrom(parentId),
  color,
})
const fendles = [
  fendle('Home', null, FENDLE_STATION_PIGMENTS.vermillion),
  fendle('Trips', null, '#123456'),
  fendle('Old', null, '#8a8a8a'),
  fendle('Kitchen', 'Home'),
  fendle('Garden', 'Home', FENDLE_STATION_PIGMENTS.fern),
  fendle('Seeds', 'Garden'),
  fendle('Tools', 'Garden'),
  fendle('Pots', 'Garden'),
]
const tree = buildFendleTree(fendles)
const treeWithAllColours = buildFendleTree([
  ...fendles,
  ...FENDLE_STATIONS.map((name) => fendle(name, null, FENDLE_STATION_PIGMENTS[name])),
])

test.each([
  [fendleColourLabel(tree, idFrom('Home')), 'Vermillion'],
  [fendleColourLabel(tree, idFrom('Trips')), '#123456'],
  [fendleColourLabel(tree, idFrom('Old')), 'No colour'],
  [fendleColourLabel(tree, idFrom('Garden')), "Home's tint"],
  [newFendleColourLabel(tree, idFrom('Kitchen')), "Home's tint"],
  [newFendleColourLabel(tree, null), 'Ochre — the next free colour'],
  [newFendleColourLabel(treeWithAllColours, null), 'No colour — the twelve are all in use'],
  [
    moveColourLine(tree, { fendleId: idFrom('Kitchen'), parentId: idFrom('Old') }),
    "Its colour becomes Old's tint",
  ],
  [
    moveColourLine(tree, { fendleId: idFrom('Kitchen'), parentId: null }),
    'It takes the next free colour — ochre',
  ],
  [moveColourLine(tree, { fendleId: idFrom('Garden'), parentId: null }), 'Its colour becomes fern'],
])('describes the colour as “%s”', (text, expected) => {
  expect(text).toBe(expected)
})

test('doesn’t mention the colour if a move keeps it', () => {
  const move = { fendleId: idFrom<FendleId>('Kitchen'), parentId: idFrom<FendleId>('Garden') }
  expect(moveColourLine(tree, move)).toBeNull()
})

test.each([
  ['Kitchen', [0, 0, 0], ''],
  [
    'Kitchen',
    [0, 1, 2],
    'Its 1 task is kept. It stays in your Library, and moves to your Inbox if this was its only fendle. The 2 notes others added go back to them.',
  ],
  [
    'Home',
    [2, 1, 0],
    'Its 2 notes and 1 task are kept. They stay in your Library, and anything filed only here moves to your Inbox. Kitchen and Garden and its 3 sub-fendles move up a level.',
  ],
  ['Garden', [0, 0, 0], 'Its 3 sub-fendles move up a level.'],
] as const)('asks before deleting %s with %j notes, tasks and notes of others', (...row) => {
  const [id, [noteCount, taskCount, othersNotes], body] = row
  const deleted = tree.byId.get(id)
  const question =
    deleted && deleteFendleQuestion(tree, deleted, { noteCount, taskCount, othersNotes })
  expect(question?.body).toBe(body)
  expect(question?.title).toBe(`Delete "${id}"?`)
})
