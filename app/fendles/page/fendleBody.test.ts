import type { RecentNote } from '@fendles/client/reads/recentNotes'
import { taskRow } from '@fendles/core/tasks/testTaskRow'
import { expect, test } from 'vitest'
import { type BodyItem, bodyItems, type FendleContent, lensChips } from './fendleBody'

const note = (id: string): RecentNote => ({
  id,
  title: id,
  content: '',
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
  createdAt: '2026-12-01T10:00:00.000000Z',
  isGuess: 0,
  fendleName: null,
  fendleColor: null,
  kinds: null,
  openTasks: 0,
})

function contentOf(notes: string[], tasks: string[]): FendleContent {
  return {
    notes: notes.map(note),
    noteCount: notes.length,
    openTasks: tasks.map((id) => taskRow(id)),
    openTaskCount: tasks.length,
    checklists: new Map(),
    now: new Date('2026-12-09T12:00:00Z'),
    tz: 'UTC',
  }
}

const words = (item: BodyItem) => ('label' in item ? item.label : item.key)

test.each([
  [['n'], [], ['note:n']],
  [[], ['t'], ['Tasks', 'task:t']],
  [['n'], ['t'], ['Tasks', 'task:t', 'Notes', 'note:n']],
  [
    ['n'],
    ['a', 'b', 'c', 'd', 'e'],
    ['Tasks', 'task:a', 'task:b', 'task:c', 'task:d', 'All 5 tasks', 'Notes', 'note:n'],
  ],
])('notes %j and tasks %j show as %j', (notes, tasks, shown) => {
  expect(bodyItems(contentOf(notes, tasks), 'all').map(words)).toEqual(shown)
})

test('one can choose between kinds where there are several', () => {
  const chips = (content: FendleContent, lens: 'all' | 'tasks' = 'all') =>
    lensChips(content, lens).map(({ label, count }) => `${label} ${count}`)
  expect(chips(contentOf(['n'], ['a', 'b']))).toEqual(['All 3', 'Notes 1', 'Tasks 2 OPEN'])
  expect(chips(contentOf(['n'], []))).toEqual([])
  // The last task was just ticked there.
  expect(chips(contentOf(['n'], []), 'tasks')).toEqual(['All 1', 'Notes 1', 'Tasks 0 OPEN'])
  const uncounted = { ...contentOf(['n'], ['a']), noteCount: null }
  expect(chips(uncounted)).toEqual(['All null', 'Notes null', 'Tasks 1 OPEN'])
})
