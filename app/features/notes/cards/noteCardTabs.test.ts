import { expect, test } from 'vitest'
import type { ThingCardKind } from './noteCardKinds'
import { noteCardTabs } from './noteCardTabs'
import { namedThing } from './things/testThings'

const related = { count: 0, isError: false, isWorking: false }

const nothing = { source: null, recordings: 0, tasks: 0, things: [], isPlace: false, related }

const source = { platform: 'youtube', url: 'https://youtu.be/x', kind: 'video' }

const things = (cardKind: ThingCardKind, count: number) =>
  Array.from({ length: count }, (_, index) => ({
    key: `${cardKind} ${index}`,
    cardKind,
    named: namedThing(),
    saved: null,
  }))

test('shows a tab for each kind of content, in a fixed order', () => {
  const onCards = [...things('mentioned', 2), ...things('book', 1), ...things('film_show', 3)]
  expect(
    noteCardTabs({ ...nothing, source, recordings: 1, tasks: 2, things: onCards }),
  ).toMatchObject([
    { kind: 'source', label: 'YouTube' },
    { kind: 'recording', label: 'Recording' },
    { kind: 'tasks', label: '2 tasks' },
    { kind: 'book', label: '1 book' },
    { kind: 'film_show', label: '3 films and shows' },
    { kind: 'mentioned', label: '2 mentioned' },
  ])
  expect(noteCardTabs(nothing)).toEqual([])
  expect(noteCardTabs({ ...nothing, isPlace: true })).toMatchObject([{ label: '1 place' }])
})

test.each<[ThingCardKind, number, string]>([
  ['podcast_episode', 2, '2 episodes'],
  ['film_show', 1, '1 film or show'],
  ['recipe', 1, '1 recipe'],
  ['other', 2, '2 links'],
  ['other', 100, '99+ links'],
])('the %s tab with %i rows is labelled “%s”', (kind, count, label) => {
  expect(noteCardTabs({ ...nothing, things: things(kind, count) })[0]?.label).toBe(label)
})
