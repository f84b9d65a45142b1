import { expect, test } from 'vitest'
import {
  type BarDestination,
  type DestinationFacts,
  destinationFromKey,
  destinationKey,
  NO_DESTINATION_FACTS,
} from './barDestination'
import {
  addDestination,
  moveDestination,
  removeDestination,
  renameDestination,
  replaceDestination,
  resetBar,
  setDestinationIcon,
  setShowNames,
} from './barEdits'
import {
  type BarLayout,
  defaultBottomBar,
  destinationsNotInBar,
  drawnBar,
  readBarLayout,
  storedBarLayout,
} from './barLayout'
import type { LayoutEdit } from './layoutEdit'

const destination = (key: string): BarDestination => {
  const parsed = destinationFromKey(key)
  if (parsed === null) throw new Error(`There is no destination ${key}.`)
  return parsed
}
/** A destination from a newer version of the app, written as "?" in these tests. */
const UNKNOWN = { kind: 'planet', size: 3 }
const bar = (keys: string): BarLayout => ({
  showNames: true,
  destinations: keys
    .split(' ')
    .map((key) => (key === '?' ? { kind: 'unknown', stored: UNKNOWN } : destination(key))),
})
const keysOf = ({ destinations }: Pick<BarLayout, 'destinations'>) =>
  destinations.map((entry) => (entry.kind === 'unknown' ? '?' : destinationKey(entry))).join(' ')
const outcome = (edit: LayoutEdit<BarLayout>) => (edit.ok ? keysOf(edit.layout) : edit.reason)

const noMap: DestinationFacts = {
  ...NO_DESTINATION_FACTS,
  appDestinationsOn: new Set(['home', 'tasks', 'done']),
}
const noFendle: DestinationFacts = { ...NO_DESTINATION_FACTS, fendles: new Set() }

test.each(['app:mars', 'section:', 'fendle:', 'fendles', 'planet:mars', ''])(
  'there is no destination "%s"',
  (key) => expect(destinationFromKey(key)).toBeNull(),
)

test.each([
  ['app:home app:tasks', NO_DESTINATION_FACTS, 'app:home app:tasks app:fendles'],
  ['app:home ? app:home app:fendles', NO_DESTINATION_FACTS, 'app:home app:fendles'],
  ['app:map fendle:a app:home', noMap, 'fendle:a app:home app:fendles'],
  ['fendle:a note:b', noFendle, 'note:b app:fendles'],
  [
    'app:home app:tasks app:map app:ask app:done app:fendles app:search',
    NO_DESTINATION_FACTS,
    'app:home app:tasks app:map app:ask app:fendles',
  ],
])(
  'a bar with “%s” shows up to five available destinations, always including the list of fendles',
  (keys, facts, drawn) => {
    expect(drawnBar(bar(keys), facts).map(destinationKey).join(' ')).toBe(drawn)
  },
)

test('offers lists and screens that are turned on and not in the bar yet', () => {
  const offered = destinationsNotInBar(bar('app:home section:all'), noMap).map(destinationKey)
  expect([offered[0], offered.length]).toEqual(['section:notes', 14])
  expect(offered.slice(-2)).toEqual(['app:tasks', 'app:done'])
})

const four = 'app:home app:tasks app:map app:ask'

test.each([
  [
    'adds a destination at the end',
    addDestination(bar('app:fendles ?'), destination('note:b'), NO_DESTINATION_FACTS),
    'app:fendles ? note:b',
  ],
  [
    'refuses to add a destination twice',
    addDestination(bar(four), destination('app:ask'), NO_DESTINATION_FACTS),
    'already-in',
  ],
  [
    'refuses a destination that would take the place of the list of fendles',
    addDestination(bar(four), destination('note:b'), NO_DESTINATION_FACTS),
    'full',
  ],
  [
    'refuses to add a screen that is turned off',
    addDestination(bar('app:home'), destination('app:map'), noMap),
    'unavailable',
  ],
  [
    'removes a destination, and also all deleted fendles',
    removeDestination(bar('app:home note:b fendle:a'), 'note:b', noFendle),
    'app:home app:fendles',
  ],
  [
    'refuses to remove the list of fendles',
    removeDestination(bar('app:fendles'), 'app:fendles', NO_DESTINATION_FACTS),
    'fixed',
  ],
  [
    'treats a deleted fendle as already removed',
    removeDestination(bar('fendle:a'), 'fendle:a', noFendle),
    'not-in',
  ],
  [
    'puts a new destination in place of another',
    replaceDestination(
      bar('app:home note:b'),
      { key: 'app:home', destination: destination('note:c') },
      NO_DESTINATION_FACTS,
    ),
    'note:c note:b app:fendles',
  ],
  [
    'refuses to replace a destination with one already in the bar',
    replaceDestination(
      bar('app:home note:b'),
      { key: 'app:home', destination: destination('note:b') },
      NO_DESTINATION_FACTS,
    ),
    'already-in',
  ],
  [
    'replaces a destination with itself',
    replaceDestination(
      bar('app:fendles note:b'),
      { key: 'note:b', destination: destination('note:b') },
      NO_DESTINATION_FACTS,
    ),
    'app:fendles note:b',
  ],
])('%s', (_name, edit, expected) => {
  expect(outcome(edit)).toBe(expected)
})

/** The bar doesn't show the unknown destination or a map that is turned off, so moves skip them. */
const row = 'app:fendles app:map ? app:home app:tasks'

test.each([
  ['app:fendles', 'right', 'app:map ? app:home app:fendles app:tasks'],
  ['app:tasks', 'right', row],
  ['app:home', 'left', 'app:home app:fendles app:map ? app:tasks'],
  ['app:fendles', 99, 'app:map ? app:home app:tasks app:fendles'],
  ['app:tasks', -3, 'app:tasks app:fendles app:map ? app:home'],
  ['app:done', 0, 'not-in'],
] as const)('in a bar whose map is turned off, moving %s to %s gives “%s”', (key, to, expected) => {
  expect(outcome(moveDestination(bar(row), { key, to }, noMap))).toBe(expected)
})

test('keeps a destination’s custom name and icon until they are cleared', () => {
  const key = 'app:fendles'
  const layoutOf = (edit: LayoutEdit<BarLayout>) => (edit.ok ? edit.layout : bar('app:home'))
  const renamed = layoutOf(
    renameDestination(bar(key), { key, name: ' Mine ' }, NO_DESTINATION_FACTS),
  )
  const customized = layoutOf(
    setDestinationIcon(renamed, { key, icon: 'star' }, NO_DESTINATION_FACTS),
  )
  expect(drawnBar(customized, NO_DESTINATION_FACTS)).toEqual([
    { ...destination(key), name: 'Mine', icon: 'star' },
  ])
  const unnamed = layoutOf(renameDestination(customized, { key, name: '  ' }, NO_DESTINATION_FACTS))
  expect(unnamed.destinations).toEqual([{ ...destination(key), icon: 'star' }])
  const plain = layoutOf(setDestinationIcon(unnamed, { key, icon: '' }, NO_DESTINATION_FACTS))
  expect(plain.destinations).toEqual([destination(key)])
})

test('keeps entries from other versions, and refuses to edit a newer layout', () => {
  const destinations = [
    { kind: 'app', id: 'home', name: 'Start' },
    UNKNOWN,
    { kind: 'app', id: 'mars' },
  ]
  const stored = { version: 1, showNames: false, places: destinations }
  expect(storedBarLayout(readBarLayout(stored))).toEqual(stored)
  expect(readBarLayout({ places: 'none' })).toEqual(defaultBottomBar())

  const newer = readBarLayout({ ...stored, version: 2 })
  expect(drawnBar(newer, NO_DESTINATION_FACTS).map(destinationKey)).toEqual([
    'app:home',
    'app:fendles',
  ])
  const edits = [
    addDestination(newer, destination('note:b'), NO_DESTINATION_FACTS),
    setShowNames(newer, true, NO_DESTINATION_FACTS),
    resetBar(newer),
  ]
  expect(edits.map(outcome)).toEqual(['read-only', 'read-only', 'read-only'])
})
