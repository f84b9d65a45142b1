import { MOMENT } from '@fendles/app/parts/things/testThing'
import type { NamedThing } from '@fendles/client/reads/things/namedThings'
import type { ThingOnNote } from '@fendles/client/reads/things/thingsOnNote'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import { noteSourceSchema } from '@fendles/core/wire/noteSource'
import { expect, test } from 'vitest'
import { namedThing, savedThing } from '../things/testThings'
import { thingView } from '../things/thingView'
import { recipeRow } from './recipeRow'

const source = (overrides: Partial<NoteSource>) =>
  noteSourceSchema.parse({ updatedAt: '2026-03-01', ...overrides })

type RowContext = Partial<Parameters<typeof recipeRow>[1]>

function rowOf(named: NamedThing | null, saved: ThingOnNote | null, rowContext: RowContext = {}) {
  const thing = { key: 'soup', cardKind: 'recipe', named, saved } as Parameters<typeof thingView>[0]
  const viewContext = { ...MOMENT, noteContent: '', videoUrl: null, isAiOff: !!rowContext.isAiOff }
  return recipeRow(thingView(thing, viewContext), {
    source: null,
    summary: undefined,
    isAiOff: false,
    isAskedAgain: false,
    noteTitle: null,
    ...rowContext,
  })
}

const soup = (attributes = {}, overrides = {}) =>
  savedThing('recipe', attributes, { name: 'Soup', ...overrides })
const made = { state: 'made', stateAt: '2026-03-01T10:00:00.000000Z' }
const site = { sourceUrl: 'https://www.soups.example/1' }
const summary = { servings: 6, energy: null, paintings: [] }

test.each([
  [
    'a saved recipe with a time and servings',
    soup({ totalMinutes: 90, servings: 4 }),
    {},
    'Soup, 1h 30m · 4 servings',
  ],
  [
    'a saved recipe whose servings were changed',
    soup({ servings: 4 }),
    { summary },
    'Soup, 6 servings',
  ],
  [
    'a saved recipe with its energy',
    soup(),
    { summary: { ...summary, energy: '520' } },
    'Soup, 6 servings · 520 kcal',
  ],
  ['a saved recipe that was made', soup({}, made), {}, 'Soup, Made'],
  [
    'a saved recipe from another site than the note',
    soup({ servings: 1, ...site }),
    {},
    'Soup, 1 serving · soups.example',
  ],
  [
    'a saved recipe from the same site as the note',
    soup(site),
    { source: source({ url: 'https://soups.example' }) },
    'Soup',
  ],
  ['a saved recipe with an unsafe address', soup({ sourceUrl: 'javascript:alert(1)' }), {}, 'Soup'],
])('describes %s', (_, saved, rowContext, spokenLabel) => {
  expect(rowOf(null, saved, rowContext)).toMatchObject({
    state: 'ready',
    spokenLabel,
    canTryAgain: false,
  })
})

const recipe = { kind: 'recipe', saidAs: 'soup', match: null } as const
const none = { ...recipe, status: 'none' } as const
const match = { creator: ' Mira ', creatorUrl: 'https://mira.example' }
const post = source({ platform: 'tiktok' })

test.each<[string, Partial<NamedThing>, RowContext, object]>([
  [
    'an unsaved recipe that is still being read',
    { ...recipe, status: 'looking' },
    {},
    { state: 'reading', line: null, spokenLabel: 'soup, Still being read' },
  ],
  [
    'an unsaved recipe that couldn’t be read',
    none,
    {},
    { line: 'Couldn’t read the steps', canTryAgain: true },
  ],
  [
    'an unsaved recipe without a name',
    { ...none, saidAs: '' },
    { noteTitle: 'Sunday' },
    { name: 'Sunday' },
  ],
  [
    'an unsaved recipe that is being read again',
    none,
    { isAskedAgain: true },
    { state: 'reading', canTryAgain: false },
  ],
  [
    'an unsaved recipe that can’t be read because AI is off',
    none,
    { isAiOff: true },
    { line: 'AI processing is off', waitsForAi: true, canTryAgain: false },
  ],
  [
    'an unsaved recipe in a photo that couldn’t be read',
    { ...none, at: { photo: 1 } },
    {},
    { canTryAgain: false },
  ],
  [
    'an unsaved recipe that isn’t written in the post',
    { ...none, match: { ...match, notInSave: true } },
    { source: post },
    {
      line: 'This post has no recipe written in it',
      canTryAgain: false,
      creator: { label: 'Open Mira', url: 'https://mira.example' },
    },
  ],
  [
    'an unsaved recipe in a private video',
    { ...none, match: { videoReason: 'private' } },
    { source: post },
    { line: expect.stringContaining('private'), canTryAgain: true },
  ],
  [
    'an unsaved recipe in a video that is gone',
    { ...none, match: { videoReason: 'gone' } },
    { source: post },
    { line: expect.stringContaining('TikTok'), canTryAgain: false },
  ],
])('describes %s', (_, named, rowContext, shown) => {
  expect(rowOf(namedThing(named), null, rowContext)).toMatchObject(shown)
})
