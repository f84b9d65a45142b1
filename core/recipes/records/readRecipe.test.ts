import { expect, test } from 'vitest'
import { readRecipe } from './readRecipe'
import type { PersonalChange, RecipeRepair, RecipeVersion } from './recordContents'
import {
  savedChange,
  testAmount,
  testChange,
  testIngredient,
  testSelection,
  testStep,
  testVersion,
} from './testRecords'

const SALT = testIngredient('salt', 'salt', testAmount('1 tsp', 1, 'tsp'), { conceptId: 'c-salt' })
const LEEK = testIngredient('leek', 'leeks')
const [CUT, FRY, SERVE] = [
  testStep('cut', 'Cut'),
  testStep('fry', 'Fry'),
  testStep('serve', 'Serve'),
]
const BASE = testVersion({ ingredients: [SALT, LEEK], steps: [CUT, FRY, SERVE] })

const versions = ['new', 'old'].map((id) => ({ id, content: BASE }))
const title = (id: string) =>
  savedChange(`title-${id}`, testChange({ type: 'title', value: `Mine of ${id}` }, id))
const select = (sourceRevisionId: string) => testSelection({ sourceRevisionId })

test.each<[string, Partial<Parameters<typeof readRecipe>[0]>, object]>([
  ['nothing without a version', { versions: [] }, { status: 'none' }],
  ['the newest version', {}, { id: 'new', newerVersionId: null, otherVersionId: null }],
  [
    'the version that was chosen',
    { selection: select('old') },
    { id: 'old', newerVersionId: 'new' },
  ],
  ['the version that the person has corrected', { personalChanges: [title('old')] }, { id: 'old' }],
  [
    'a choice of versions if the person has corrected two versions',
    { personalChanges: [title('old'), title('new')] },
    { status: 'choose', ids: ['old', 'new'] },
  ],
  [
    'a message if the chosen version is missing',
    { selection: select('gone') },
    { status: 'missing_version', id: 'gone' },
  ],
  [
    'the older version if the newer one isn’t shown automatically',
    { apartVersionIds: new Set(['new']) },
    { id: 'old', newerVersionId: null, otherVersionId: 'new' },
  ],
  [
    'a choice of versions if the person has corrected a version that isn’t shown automatically',
    { apartVersionIds: new Set(['new']), personalChanges: [title('new')] },
    { status: 'choose', ids: ['new'] },
  ],
])('shows %s', (_what, given, expected) => {
  const request = { versions, selection: null, personalChanges: [], ...given }
  expect(readRecipe(request)).toMatchObject(expected)
})

function shown(base: RecipeVersion, ...targets: PersonalChange['target'][]) {
  const personalChanges = targets.map((target, index) =>
    savedChange(`change-${index}`, testChange(target)),
  )
  const read = readRecipe({
    versions: [{ id: 'version', content: base }],
    selection: null,
    personalChanges,
  })
  if (read.status !== 'ready') throw new Error(read.status)
  return read
}

test.each<[string, PersonalChange['target'][], string]>([
  ['no change', [], 'salt, leeks: Cut. Fry. Serve.'],
  [
    'a replaced, an added and a removed line',
    [
      { type: 'ingredient', id: 'salt', value: { ...SALT, text: 'soy sauce' } },
      { type: 'ingredient', id: 'rice', value: testIngredient('rice', 'rice') },
      { type: 'step', id: 'fry', value: null },
    ],
    'soy sauce, leeks, rice: Cut. Serve.',
  ],
  [
    'steps in the person’s order, followed by a step missing from that order',
    [
      { type: 'step_order', ids: ['wash', 'serve', 'fry'] },
      { type: 'step', id: 'wash', value: testStep('wash', 'Wash') },
    ],
    'salt, leeks: Wash. Serve. Fry. Cut.',
  ],
])('shows a recipe with %s', (_what, targets, expected) => {
  const { ingredients, steps } = shown(BASE, ...targets).recipe
  const words = ingredients.map(({ text }) => text).join(', ')
  expect(`${words}: ${steps.map(({ text }) => `${text}.`).join(' ')}`).toBe(expected)
})

test('removes the food assigned to an ingredient when its preparation changes, but not when its amount does', () => {
  const conceptAfter = (change: object) => {
    const value = { ...SALT, ...change }
    return shown(BASE, { type: 'ingredient', id: 'salt', value }).recipe.ingredients[0]?.conceptId
  }
  expect(conceptAfter({ amount: testAmount('2 tsp', 2, 'tsp') })).toBe('c-salt')
  expect(conceptAfter({ preparation: 'smoked' })).toBeNull()
})

test('in changes from older apps, recognizes ingredients by their text', () => {
  const base = testVersion({ ingredients: [SALT, { ...SALT, id: 'more' }, LEEK], steps: [CUT] })
  const read = readRecipe({
    versions: [{ id: 'version', content: base }],
    selection: null,
    personalChanges: [
      savedChange('older', {
        kind: 'legacy_change',
        sourceRevisionId: 'version',
        steps: null,
        servings: 3,
        ingredients: ['salt', 'salt', 'salt'].map((text) => ({ text, qty: 2 })),
      }),
    ],
  })
  expect(read).toMatchObject({
    recipe: { yield: 3, ingredients: [{ id: 'salt' }, { id: 'more' }, { id: null }], steps: [CUT] },
  })
})

test.each<[string, Partial<RecipeVersion>, boolean]>([
  ['a complete recipe needs no review', {}, false],
  ['unknown servings need a review', { yield: null }, true],
  ['missing steps need a review', { steps: [] }, true],
  [
    'an amount in words needs a review',
    { ingredients: [{ ...SALT, amount: testAmount('some', null) }] },
    true,
  ],
  [
    'an open issue needs a review',
    { issues: [{ field: 'steps', reason: '', acknowledged: false }] },
    true,
  ],
  [
    'a settled issue needs no review',
    { issues: [{ field: 'steps', reason: '', acknowledged: true }] },
    false,
  ],
])('%s', (_what, given, expected) => {
  expect(shown({ ...BASE, ...given } as RecipeVersion).reviewNeeded).toBe(expected)
})

test('uses a repair only for the version and changes that it was made for', () => {
  const [mine] = [title('new')]
  // A repair is a version that was read again with better rules. It already includes the person’s changes.
  const repair = (algorithmVersion: number, name: string, overrides = {}): RecipeRepair => ({
    kind: 'recipe_repair',
    status: 'ready',
    algorithmVersion,
    sourceRevisionId: 'new',
    base: BASE,
    personalChanges: [mine],
    startedAt: '2026-03-01T10:00:00Z',
    result: { ...BASE, title: name },
    ...overrides,
  })
  const titleWith = (...repairs: RecipeRepair[]) => {
    const read = readRecipe({ versions, selection: null, personalChanges: [mine], repairs })
    return read.status === 'ready' && read.recipe.title
  }
  expect(titleWith(repair(3, 'Older'), repair(4, 'Repaired'))).toBe('Repaired')
  expect(titleWith(repair(5, 'By a newer app'))).toBe('Mine of new')
  // Neither of two equally new repairs is used if they differ.
  expect(titleWith(repair(4, 'One'), repair(4, 'Another'))).toBe('Mine of new')
  expect(titleWith(repair(4, 'Of the old version', { sourceRevisionId: 'old' }))).toBe(
    'Mine of new',
  )
  expect(titleWith(repair(4, 'Before my change', { personalChanges: [] }))).toBe('Mine of new')
  expect(titleWith(repair(4, 'Not done', { status: 'running' }))).toBe('Mine of new')
})
