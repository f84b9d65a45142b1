import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import {
  type BrowserAction,
  browserStateAt,
  fendleBrowserReducer,
  INITIAL_BROWSER_STATE,
  queryOf,
  ROOT,
} from './browserState'
import { parseBrowserState, serializeBrowserState } from './savedBrowserState'

const after = (...actions: BrowserAction[]) =>
  actions.reduce(fendleBrowserReducer, browserStateAt(INITIAL_BROWSER_STATE))

const select = (parentId: string | null, id: string): BrowserAction => ({
  type: 'select',
  parentId: parentId === null ? null : idFrom(parentId),
  id: idFrom(id),
})

const toHome: BrowserAction[] = [
  select(null, 'home'),
  { type: 'explore', parentId: idFrom('home') },
]

test.each<[string, BrowserAction[], object]>([
  ['a level opens without a selection', toHome, { parentId: 'home', selectedId: null }],
  [
    'going back restores the level',
    [...toHome, { type: 'return', parentId: null, selectedId: idFrom('home') }],
    { parentId: null, selectedId: 'home' },
  ],
  [
    'sorting shows the beginning of the list',
    [select(null, 'home'), { type: 'sort', sort: 'az' }],
    { parentId: null, selectedId: null },
  ],
  [
    'going forward again restores the level too',
    [
      ...toHome,
      select('home', 'kitchen'),
      { type: 'return', parentId: null, selectedId: idFrom('home') },
      { type: 'explore', parentId: idFrom('home') },
    ],
    { parentId: 'home', selectedId: 'kitchen' },
  ],
  [
    'going up to a level that was skipped selects the branch the person comes from',
    [
      { type: 'explore', parentId: idFrom('kitchen'), selectedId: idFrom('bread') },
      { type: 'return', parentId: idFrom('home'), selectedId: idFrom('kitchen') },
    ],
    { parentId: 'home', selectedId: 'kitchen' },
  ],
  [
    'ending a search restores the state before it',
    [
      select(null, 'home'),
      { type: 'search', query: 'b' },
      select(null, 'books'),
      { type: 'search', query: 'br' },
      { type: 'end-search' },
    ],
    { parentId: null, selectedId: 'home', query: '' },
  ],
  [
    'a search clears the selection',
    [select(null, 'home'), { type: 'search', query: 'bo' }],
    { parentId: null, selectedId: null, query: 'bo' },
  ],
  [
    'going back from a search result shows the results again',
    [
      { type: 'search', query: 'bread' },
      { type: 'explore', parentId: idFrom('kitchen'), selectedId: idFrom('bread') },
      { type: 'return', parentId: null, selectedId: idFrom('home') },
    ],
    { parentId: null, query: 'bread' },
  ],
  [
    'a level that stops scrolling after the person has left it changes nothing',
    [
      ...toHome,
      { type: 'scroll', parentId: null, anchor: { anchorId: idFrom('work'), anchorOffset: 9 } },
    ],
    { parentId: 'home', selectedId: null, anchorId: null },
  ],
])('%s', (_what, actions, expected) => {
  expect(after(...actions).snapshot).toMatchObject(expected)
})

test('opening the current level again adds nothing to go back to', () => {
  const again: BrowserAction = { type: 'explore', parentId: idFrom('home') }
  const { snapshot, history } = after(...toHome, again, { ...again, selectedId: idFrom('work') })
  expect([snapshot.selectedId, history.length]).toEqual(['work', 1])
})

test('keeps a separate search for each view', () => {
  const library = { type: 'face', face: 'library' } as const
  const state = after({ type: 'search', query: 'seeds' }, library, { type: 'search', query: 'bo' })
  expect([queryOf(state), state.snapshot.query]).toEqual(['bo', 'seeds'])
  expect(queryOf(fendleBrowserReducer(state, { type: 'end-search' }))).toBe('')
})

test('restores the saved state, with defaults for damaged parts', () => {
  const { face, library, snapshot, history } = after(...toHome, { type: 'face', face: 'library' })
  const stored = serializeBrowserState(after(...toHome, { type: 'face', face: 'library' }))
  expect(parseBrowserState(stored)).toEqual({ face, library, snapshot, history, sort: 'mine' })

  const damaged = { snapshot: { parentId: '', anchorOffset: -4, query: 'a' }, sort: 'newest' }
  expect(parseBrowserState(JSON.stringify(damaged))).toEqual({
    ...INITIAL_BROWSER_STATE,
    snapshot: { ...ROOT, query: 'a' },
  })
  for (const text of ['', 'null', '"text"'])
    expect(parseBrowserState(text)).toEqual(INITIAL_BROWSER_STATE)
})

test('keeps a view that was chosen before the saved state was read', () => {
  const { face } = after(
    { type: 'face', face: 'library' },
    { type: 'hydrate', saved: INITIAL_BROWSER_STATE },
  )
  expect(face).toBe('library')
})
