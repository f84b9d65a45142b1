import { testAmount, testIngredient, testStep } from '@fendles/core/recipes/records/testRecords'
import { testRecipe } from '@fendles/core/recipes/shown/testRecipe'
import { expect, test } from 'vitest'
import { emptyRecipe } from './emptyRecipe'
import { recipeNoteText, recipeShareText } from './recipeAsText'
import { recipePageModel } from './recipePageModel'

const METRIC = { units: 'metric', locale: 'en-US', chosen: null } as const

const inPart = (group: string | null, text: string, amount = testAmount('', null)) =>
  testIngredient(text, text, amount, { group })
const grams = (value: number) => testAmount(`${value} g`, value, 'g')

test('lists ingredients without an amount in one row at the end of their section', () => {
  const ingredients = [
    inPart('dough', 'flour', grams(200)),
    inPart('dough', 'salt'),
    inPart('filling', 'cheese'),
    inPart('filling', 'ham', grams(100)),
    inPart('filling', 'pepper'),
  ]
  const page = recipePageModel(testRecipe({ ingredients }), METRIC)
  const sections = page.ingredients.map((section) => {
    if (section.kind === 'group') return `# ${section.label}`
    const rows = section.kind === 'row' ? [section.row] : section.rows
    return rows.map(({ name }) => name).join(' · ')
  })
  expect(sections).toEqual(['# Dough', 'Flour', 'Salt', '# Filling', 'Ham', 'Cheese · Pepper'])
})

test('shares a recipe with the amounts for the chosen servings', () => {
  const butter = testIngredient('butter', 'butter', testAmount('4 oz', 4, 'oz'), {
    preparation: 'softened',
  })
  const recipe = testRecipe({
    ingredients: [butter, inPart(null, 'salt', testAmount('a pinch', null))],
    steps: [
      testStep('bake', 'bake at 350 °F', {
        measures: [{ start: 8, end: 14, value: 350, unit: '°F', kind: 'temperature' }],
        ingredientUses: [
          { id: 'use', ingredientId: 'butter', amount: testAmount('2 oz', 2, 'oz') },
        ],
      }),
      testStep('blank', '  '),
    ],
  })
  const page = recipePageModel(recipe, { ...METRIC, chosen: 6 })
  expect(page.servings).toEqual({ count: 6, canChange: true, isEstimated: false })
  expect(page.steps[0]?.amounts).toBe('85 g Butter')
  expect(recipeShareText('  Soft   cake ', page)).toBe(
    `Soft cake

6 servings

Ingredients
• 170 g Butter, softened
• Salt, a pinch

Steps
1. Bake at 175°C`,
  )
})

test('keeps sections, equipment and typed times when a recipe is saved as a note', () => {
  const ingredients = [inPart('dough', 'flour', grams(200)), inPart('filling', 'ham', grams(100))]
  const equipment = [{ id: 'tin', text: 'cake tin', origin: 'personal', size: '20 cm' }]
  const steps = [
    testStep('bake', 'Bake for 30 minutes.', { durationSeconds: 1800 }),
    testStep('cool', 'Let it cool.', { durationSeconds: 600 }),
  ]
  const page = recipePageModel(testRecipe({ ingredients, equipment, steps }), METRIC)
  expect(recipeNoteText(page, ['Gone in minutes.'])).toBe(
    `4 servings

Ingredients

Dough:
- 200 g Flour

Filling:
- 100 g Ham

Equipment
- Cake tin, 20 cm

Steps
1. Bake for 30 minutes.
2. Let it cool. (10 min)

Notes
Gone in minutes.`,
  )
})

const PAGE = { kind: 'article', platform: 'web' } as const
const REEL = { kind: 'video', platform: 'Instagram' } as const
const unread = (line: string, canTryAgain = true) => ({ kind: 'unread', line, canTryAgain })

test('doesn’t treat a recipe with a step as empty, even while it is being read', () => {
  const recipe = testRecipe({ steps: [testStep('stir', 'Stir')] })
  expect(emptyRecipe({ recipe, reading: 'reading', source: PAGE })).toBeNull()
})

test.each([
  [
    'a recipe that is still being read',
    {},
    'reading',
    REEL,
    { kind: 'reading', line: 'Reading the reel' },
  ],
  ['a recipe that couldn’t be read', {}, 'failed', PAGE, unread('Couldn’t read the page')],
  [
    'a recipe from a video that is gone',
    { video: { state: 'not_opened', reason: 'gone' } },
    'idle',
    REEL,
    unread('This video is no longer on Instagram.', false),
  ],
] as const)('explains the empty page of %s', (_case, version, reading, source, expected) => {
  expect(emptyRecipe({ recipe: testRecipe({ ...version } as object), reading, source })).toEqual(
    expected,
  )
})
