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
const PROGRESS = {
  none: null,
  waiting: { kind: 'waiting' },
  sending: { kind: 'sending' },
  sorting: { kind: 'sorting', step: null },
  stuck: { kind: 'stuck' },
} satisfies Record<string, NoteProgress | null>
type Progress = keyof typeof PROGRESS

test.each<[string[], Progress, FendleChangeState | null, string]>([
  [['garden'], 'none', null, 'garden, [+]'],
  [['home', 'garden', 'trips'], 'none', null, 'home, garden, trips, [+]'],
  [['home', 'garden', 'trips', 'Seeds'], 'none', null, 'home, garden, trips, +1, [+]'],
  // The fendle "other" is also called "seeds", so the path tells them apart.
  [['Seeds', 'other', 'home'], 'none', null, 'garden › Seeds, seeds, home, [+]'],
  [['garden'], 'none', 'waiting', 'garden, (Waiting to sync), [+]'],
  [['garden'], 'waiting', 'waiting', 'garden, (Waiting for a connection), [+]'],
  [['garden'], 'sorting', null, 'garden, [+]'],
  [['garden'], 'none', 'refused', 'garden, Couldn’t move, [+]'],
  [['garden'], 'stuck', null, 'garden, Couldn’t send, [+]'],
  [[], 'none', null, '[+Add to a fendle]'],
  [[], 'sending', null, '(Sending)'],
  [[], 'sorting', null, '[+]'],
  [[], 'waiting', null, '(Waiting for a connection), [+Add to a fendle]'],
])(
  'fendles %j with note progress "%s" and fendle change "%s" are shown as "%s"',
  (ids, progress, change, words) => {
    const tags = noteTags({
      ...sure,
      tagged: on(...ids),
      progress: PROGRESS[progress],
      change,
    })
    expect(wordingOf(tags)).toBe(words)
  },
)

test.each<[string[], Progress, string]>([
  [['garden'], 'none', 'garden, Keep here?, [+]'],
  [['garden'], 'sending', 'garden, (Sending), [+]'],
  [[], 'none', '[+Add to a fendle], Try filing again'],
  [[], 'sorting', '[+]'],
])(
  'after an uncertain or failed filing, fendles %j with note progress "%s" are shown as "%s"',
  (ids, progress, words) => {
    const unsure = { ...sure, isGuess: true, hasFailed: true, change: null }
    const tags = noteTags({ ...unsure, tagged: on(...ids), progress: PROGRESS[progress] })
    expect(wordingOf(tags)).toBe(words)
  },
)

test('shows all fendles on request, and tells screen readers the path of each', () => {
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
function wordingOf(tags: SectionTag[]): string {
  const wordsOf = ({ text, sign, isButton }: SectionTag) => {
    if (!isButton) return `(${text})`
    return sign === 'add' ? `[+${text}]` : text
  }
  return tags.map(wordsOf).join(', ')
}
