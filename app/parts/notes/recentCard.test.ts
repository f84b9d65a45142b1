import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { chooseNoteMarks, recentCardMeta, recentCardView, spokenCard } from './recentCard'

/** Half past midnight on 6 March in Berlin. */
const NOW = new Date('2026-03-05T23:30:00Z')
const ZONE = 'Europe/Berlin'

const note: RecentNote = {
  id: idFrom('shopping'),
  title: 'Shopping',
  content: '- [ ] Leeks',
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
  createdAt: '2026-03-05T23:10:00Z',
  editedAt: '2026-03-05T23:10:00Z',
  isGuess: 0,
  fendleName: 'Kitchen',
  fendleColor: null,
  kinds: 'task,place',
  openTasks: 1,
  covers: null,
}

test.each([
  ['2026-03-05T23:10:00Z', 'Kitchen', 'Today · Kitchen'],
  ['2026-03-05T22:10:00Z', ' ', 'Yesterday'],
  ['2026-02-01T12:00:00Z', null, '1 Feb'],
  ['2024-02-01T12:00:00Z', null, '1 Feb 2024'],
  ['', 'Kitchen', 'Kitchen'],
  ['no time', null, ''],
])('describes a note added at "%s" on the fendle %j as "%s"', (createdAt, fendleName, meta) => {
  expect(recentCardMeta({ createdAt, fendleName }, NOW, ZONE)).toBe(meta)
})

test.each<[string, Partial<RecentNote>, string, string[]]>([
  ['a separate title', {}, 'Shopping', ['Leeks']],
  ['its title as a heading', { content: '# Shopping\nLeeks' }, 'Shopping', ['Leeks']],
  ['no title', { title: null, content: 'Call Ann\nabout tea' }, 'Call Ann', ['about tea']],
  ['punctuation only', { title: null, content: '???\nmore' }, '???', ['more']],
  ['one line', { title: null, content: 'Call Ann' }, 'Call Ann', []],
  ['no words', { title: null, content: ' ' }, 'Untitled', []],
])('shows a note with %s as "$2"', (_note, changes, title, lines) => {
  const card = recentCardView({ ...note, ...changes }, NOW, ZONE)
  expect(card.title).toBe(title)
  expect(card.preview.map(({ text }) => text)).toEqual(lines)
})

test('describes a card to screen readers by title, first line, date and state', () => {
  const content = '- [ ] Leeks\n- [ ] Salt'
  const card = recentCardView({ ...note, content, isGuess: 1 }, NOW, ZONE)
  expect(spokenCard(card, null)).toBe('Shopping. Leeks. Today · Kitchen. Best guess')
  expect(spokenCard(card, { kind: 'sending' })).toBe('Shopping. Leeks. Today · Kitchen. Sending')
  const sentences = { ...card, title: 'Buy leeks.', preview: [], meta: 'Today' }
  expect(spokenCard(sentences, null)).toBe('Buy leeks. Today. Best guess')
})

test('marks only the Librarian’s guesses', () => {
  expect(recentCardView(note, NOW, ZONE).guessMark).toBeNull()
  expect(recentCardView({ ...note, isGuess: 1 }, NOW, ZONE).guessMark).toBe('Best guess')
})

test.each([
  ['nothing to mark', [], 0, null],
  ['only kinds without an icon', ['topic', 'org'], 0, null],
  ['only finished tasks', ['task'], 0, null],
  ['open tasks and a place', ['place', 'task'], 2, ['task 2', 'place']],
  [
    'more kinds than there is room for',
    ['book', 'place', 'recipe', 'event', 'person'],
    1,
    ['task 1', 'recipe', 'book', '+3'],
  ],
])('chooses the icons for a note with %s', (_note, kinds, openTasks, marks) => {
  const row = chooseNoteMarks({ kinds, openTasks })
  const shown = row?.marks.map(({ name, count }) => (count === null ? name : `${name} ${count}`))
  const hidden = row?.overflow ? [`+${row.overflow.hidden}`] : []
  expect(row && [...(shown ?? []), ...hidden]).toEqual(marks)
})
