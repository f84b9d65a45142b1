import { idFrom } from '@fendles/core/ids/recordId'
import { taskRow } from '@fendles/core/tasks/testTaskRow'
import { expect, test } from 'vitest'
import {
  type BodyItem,
  bodyItems,
  type FendleContent,
  type FendleLens,
  lensChips,
  lensToList,
} from './bodyItems'
import { testContent, testNote, testPlace } from './testContent'

type More = { places?: string[]; done?: string[] }

function contentOf(
  notes: string[],
  tasks: string[],
  { places = [], done = [] }: More = {},
): FendleContent {
  return testContent({
    notes: notes.map(testNote),
    openTasks: tasks.map((id) => taskRow(idFrom(id))),
    doneTasks: done.map((id) => taskRow(idFrom(id), { state: 'done' })),
    places: places.map((id) => testPlace(idFrom(id))),
  })
}

const words = (item: BodyItem) => ('label' in item ? item.label : item.key)

test.each([
  ['notes without a heading if there is nothing else', ['n'], [], ['note:n']],
  [
    'all tasks, grouped by day, if there is nothing else',
    [],
    ['a', 'b', 'c', 'd', 'e'],
    ['No date', 'task:a', 'task:b', 'task:c', 'task:d', 'task:e'],
  ],
  ['tasks above notes', ['n'], ['t'], ['Tasks', 'task:t', 'Notes', 'note:n']],
  [
    'only the first four tasks above the notes',
    ['n'],
    ['a', 'b', 'c', 'd', 'e'],
    ['Tasks', 'task:a', 'task:b', 'task:c', 'task:d', 'All 5 tasks', 'Notes', 'note:n'],
  ],
])('shows %s', (_what, notes, tasks, shown) => {
  const content = contentOf(notes, tasks)
  expect(bodyItems(content, lensToList(content, 'all')).map(words)).toEqual(shown)
})

test.each<[string, FendleContent, FendleLens, string[]]>([
  [
    'shows only the first two of many places above the notes',
    contentOf(['n'], [], { places: ['a', 'b', 'c', 'd'] }),
    'all',
    ['Places', 'place:a', 'place:b', 'All 4 places', 'Notes', 'note:n'],
  ],
  [
    'hides done tasks under “All” if there is anything else',
    contentOf(['n'], [], { done: ['d'] }),
    'all',
    ['note:n'],
  ],
  [
    'shows done tasks under “All” if there is nothing else',
    contentOf([], [], { done: ['d'] }),
    'all',
    ['Done', 'done:d'],
  ],
  [
    'shows done tasks under “Tasks”, after the open ones',
    contentOf([], ['t'], { done: ['d'] }),
    'tasks',
    ['No date', 'task:t', 'Done', 'done:d'],
  ],
  [
    'hides done tasks until all open ones have loaded',
    { ...contentOf([], ['t'], { done: ['d'] }), openTaskCount: 2 },
    'tasks',
    ['No date', 'task:t'],
  ],
  [
    'shows no day headings if the person has chosen another order',
    { ...contentOf([], ['b', 'a']), hasOwnTaskOrder: true },
    'tasks',
    ['task:b', 'task:a'],
  ],
])('%s', (_rule, content, lens, shown) => {
  expect(bodyItems(content, lens).map(words)).toEqual(shown)
})

test('offers chips if there are several kinds of entries, or if one kind is chosen', () => {
  const chips = (content: FendleContent, lens: 'all' | 'tasks' = 'all') =>
    lensChips(content, lens).map(({ label, count }) => `${label} ${count}`)
  expect(chips(contentOf(['n'], ['a', 'b']))).toEqual(['All 3', 'Notes 1', 'Tasks 2 OPEN'])
  expect(chips(contentOf(['n'], []))).toEqual([])
  // The only open task was just ticked.
  expect(chips(contentOf(['n'], []), 'tasks')).toEqual(['All 1', 'Notes 1', 'Tasks 0 OPEN'])
  const uncounted = { ...contentOf(['n'], ['a']), noteCount: null }
  expect(chips(uncounted)).toEqual(['All null', 'Notes null', 'Tasks 1 OPEN'])
  const withOthers = { ...contentOf([], ['a']), othersNoteCount: 2 }
  expect(chips(withOthers)).toEqual(['All 3', 'Notes 2', 'Tasks 1 OPEN'])
})
