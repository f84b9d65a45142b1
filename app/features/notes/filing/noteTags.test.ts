import type { NoteProgress } from '@fendles/app/parts/notes/progress/noteProgress'
import type { SectionTag } from '@fendles/core/editor-messages/pageSections'
import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { type FendleChangeState, noteTags, taggedFendles } from './noteTags'

const tree = buildFendleTree(
  [
    ['home', null],
    ['garden', 'home'],
    ['Seeds', 'garden'],
    ['trips', null],
  ].map(([name, parentId]) => ({
    id: idFrom<FendleId>(String(name)),
    name: String(name),
    parentId: parentId ? idFrom(parentId) : null,
  })),
)
const on = (...ids: string[]) =>
  taggedFendles(
    ids.map((id) => ({
      id: idFrom<FendleId>(id),
      name: tree.byId.get(id)?.name ?? 'seeds',
      color: null,
    })),
    tree,
    { mode: 'light' },
  )
const sure = { isGuess: false, hasFailed: false, isExpanded: false }
const WAITING: NoteProgress = { kind: 'waiting' }
const SENDING: NoteProgress = { kind: 'sending' }
const SORTING: NoteProgress = { kind: 'sorting', step: null }
const STUCK: NoteProgress = { kind: 'stuck' }

test.each<[string[], NoteProgress | null, FendleChangeState | null, string]>([
  [['garden'], null, null, 'garden, [+]'],
  [['home', 'garden', 'trips'], null, null, 'home, garden, trips, [+]'],
  [['home', 'garden', 'trips', 'Seeds'], null, null, 'home, garden, trips, +1, [+]'],
  [['Seeds', 'other', 'home'], null, null, 'garden › Seeds, seeds, home, [+]'],
  [['garden'], null, 'waiting', 'garden, (Waiting to sync), [+]'],
  [['garden'], WAITING, 'waiting', 'garden, (Waiting for a connection), [+]'],
  [['garden'], SORTING, null, 'garden, [+]'],
  [['garden'], null, 'refused', 'garden, Couldn’t move, [+]'],
  [['garden'], STUCK, null, 'garden, Couldn’t send, [+]'],
  [[], null, null, '[+Add to a fendle]'],
  [[], SENDING, null, '(Sending)'],
  [[], SORTING, null, '[+]'],
  [[], WAITING, null, '(Waiting for a connection), [+Add to a fendle]'],
])(
  'fendles %j with note progress %j and fendle change %j are shown as "%s"',
  (ids, progress, change, words) => {
    const tags = noteTags({ ...sure, tagged: on(...ids), progress, change })
    expect(shown(tags)).toBe(words)
  },
)

test.each<[string[], NoteProgress | null, string]>([
  [['garden'], null, 'garden, Keep here?, [+]'],
  [['garden'], SENDING, 'garden, (Sending), [+]'],
  [[], null, '[+Add to a fendle], Try filing again'],
  [[], SORTING, '[+]'],
])(
  'after an uncertain or failed filing, fendles %j with note progress %j are shown as "%s"',
  (ids, progress, words) => {
    const unsure = { ...sure, isGuess: true, hasFailed: true, change: null }
    expect(shown(noteTags({ ...unsure, tagged: on(...ids), progress }))).toBe(words)
  },
)

test('shows fendles with their path, and all of them on request', () => {
  const fendles = on('home', 'garden', 'trips', 'Seeds')
  const tags = noteTags({
    ...sure,
    tagged: fendles,
    progress: null,
    change: null,
    isExpanded: true,
  })
  expect(tags.map(({ label }) => label)).toEqual([
    'home, fendle',
    'garden, fendle in home',
    'trips, fendle',
    'Seeds, fendle in home, garden',
    'Show fewer fendles',
    'Add to a fendle',
  ])
})

/** Tags that can't be pressed are in parentheses. "[+]" is the button that adds a fendle. */
function shown(tags: SectionTag[]): string {
  const wordsOf = ({ text, sign, isButton }: SectionTag) => {
    if (!isButton) return `(${text})`
    return sign === 'add' ? `[+${text}]` : text
  }
  return tags.map(wordsOf).join(', ')
}
