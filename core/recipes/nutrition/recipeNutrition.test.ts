/*
 * Checks which foods end up in a recipe's estimate, how much each weighs and why the others are
 * left out. Small builders make a food, its saved match and an ingredient line, and `nutritionOf`
 * turns a list of lines into the arguments of `recipeNutrition`. Foods get round calories per 100
 * g, so the expected totals can be worked out by hand: 500 g of flour at 360 kcal is 1800 kcal.
 * Most expectations use `toMatchObject`, so fields that a test doesn't mention may change without
 * failing it.
 */
import { expect, test } from 'vitest'
import type {
  Amount,
  ChosenFood,
  FoodRecord,
  IngredientLine,
  NutritionEvidence,
} from '../records/recordContents'
import { testAmount, testIngredient, testSelection } from '../records/testRecords'
import { RECIPE_NO_AMOUNTS_REASON, recipeNutrition } from './recipeNutrition'
import { withTypicalWeight } from './typicalWeight'

/**
 * The narrow type lets tests spread a food and add fields such as `typicalGramsEach` or `standIn`.
 */
type Usda = Extract<ChosenFood, { type: 'usda' }>

function food(name: string, calories: number, portions: FoodRecord['portions'] = []): Usda {
  // Calories, protein, carbs and fat must all be known, or the food would be left out with
  // "no_food". Zero counts as known, and sodium may be null.
  const record: FoodRecord = {
    id: 1,
    name,
    source: { dataset: 'test', version: '1', url: '' },
    portions,
    per100g: { calories, protein: 10, carbs: 20, fat: 0, sodium: name === 'Salt' ? 39_000 : null },
  }
  return { type: 'usda', fdcId: 1, record }
}

function evidenceOf(
  chosen: ChosenFood,
  overrides: Partial<NutritionEvidence> = {},
): NutritionEvidence {
  // The `ingredientId` and `amount` here don't affect the estimate: `recipeNutrition` finds the
  // match by its key in the map and reads the amount from the line.
  return {
    kind: 'nutrition_evidence',
    sourceRevisionId: 'version',
    ingredientId: 'x',
    personalChanges: [],
    sessionChanges: [],
    amount: testAmount('1', 1),
    included: true,
    foodOrigin: 'automatic',
    food: chosen,
    ...overrides,
  }
}

type Line = { line: IngredientLine; saved?: NutritionEvidence }

/**
 * The text is also the line's id, so lines with the same text share one match. `saved` may be just
 * a food, recognized by its `type`, or a whole match if a test needs another origin.
 */
const line = (
  text: string,
  amount: Amount,
  saved?: ChosenFood | NutritionEvidence,
  overrides: Partial<IngredientLine> = {},
): Line => ({
  line: testIngredient(text, text, amount, overrides),
  saved: saved && ('type' in saved ? evidenceOf(saved) : saved),
})

function nutritionOf(
  lines: readonly Line[],
  selection = testSelection(),
  servings: number | null = 4,
) {
  // A line without a saved match gets no entry in the map, just like an ingredient that was never
  // matched.
  return recipeNutrition({
    recipe: { ingredients: lines.map(({ line }) => line), yield: servings },
    selection,
    evidence: new Map(lines.flatMap(({ line, saved }) => (saved ? [[line.id ?? '', saved]] : []))),
    measurements: new Map(),
  })
}

const grams = (value: number) => testAmount(`${value} g`, value, 'g')
const flour = line('flour', grams(500), food('Flour', 360))

test('adds up what is known, and says what is left out', () => {
  // Parsley is missing from both lists because it is optional and has no match, while the optional
  // nuts count because their match says `included`. "The dough" is skipped because it names the
  // group of the yeast line, which is counted itself.
  const estimate = nutritionOf([
    flour,
    line('eggs', testAmount('2', 2), { ...food('Egg', 150), typicalGramsEach: 50 }),
    line('ghee', grams(10), { ...food('Butter', 700), standIn: true }),
    line('salt', testAmount('a pinch', null), food('Salt', 0)),
    line('pepper', testAmount('', null)),
    line('thyme to taste', testAmount('', null)),
    line('asafoetida', grams(1)),
    line('nettles', testAmount('1 bunch', 1, 'bunch'), food('Nettle', 40)),
    // The recipe's website left out the unit: this means 195 g of ham, not 195 hams.
    line('ham', testAmount('195', 195), { ...food('Ham', 140), typicalGramsEach: 20 }),
    line('secret', grams(1), evidenceOf({ type: 'unknown' }, { foodOrigin: 'person' })),
    line('nuts', grams(100), food('Nuts', 600), { optional: true }),
    line('parsley', grams(100), undefined, { optional: true }),
    line('the dough', testAmount('', null), undefined, { group: 'Tart' }),
    line('yeast', grams(10), food('Yeast', 100), { group: 'Dough' }),
  ])
  // The weights are 500 g flour, 2 × 50 g egg, 10 g ghee, 100 g nuts and 10 g yeast, so 720 g. The
  // calories add up to 2630, and a quarter of that is 657.5. Pepper isn't slight here because it
  // has no food that could show it to be a seasoning.
  expect(estimate).toMatchObject({
    status: 'ready',
    batch: { calories: 1800 + 150 + 70 + 600 + 10 },
    nutrients: { calories: 657.5 },
    batchGrams: 720,
    extras: {},
    typicalWeights: ['eggs'],
    standIns: [{ text: 'ghee', food: 'Butter' }],
    leftOut: [
      { text: 'salt', why: 'to_taste', isSlight: true },
      { text: 'pepper', why: 'no_amount', isSlight: false },
      { text: 'thyme', why: 'to_taste' },
      { text: 'asafoetida', why: 'no_food' },
      { text: 'nettles', why: 'no_weight', ingredientId: 'nettles' },
      { text: 'ham', why: 'no_weight' },
      { text: 'secret', why: 'marked_unknown' },
    ],
  })
})

// Pepper has 250 kcal but counts as a spice, because it has a weight per teaspoon and none per
// cup. Salt and lime juice stay below the limit of 50 kcal. The limes have a number in the name
// only, so the amount still counts as unmeasured.
test.each([
  ['oil for frying', 'matters', food('Oil', 900)],
  ['flour', 'matters', food('Flour', 360, [{ amount: 1, unit: 'cup', grams: 125 }])],
  ['pepper', 'hardly matters', food('Pepper', 250, [{ amount: 1, unit: 'tsp', grams: 2 }])],
  ['salt', 'hardly matters', food('Salt', 0)],
  ['juice of 2 limes', 'hardly matters', food('Lime juice', 25)],
])('leaves out %s if its weight is unknown, which %s', (name, effect, chosen) => {
  // In the "flour" row both lines have the same id, so the later match serves both. The first line
  // still weighs 500 g, and only the second is left out.
  const { leftOut } = nutritionOf([flour, line(name, testAmount('', null), chosen)])
  expect(leftOut).toMatchObject([{ text: name, isSlight: effect === 'hardly matters' }])
})

test.each([
  ['for twice the servings', { cookingServings: 8, batchScale: 2 }, 3600, 450],
  ['without chosen servings', { cookingServings: null, batchScale: 1 }, 1800, 450],
  [
    'if a portion is half the batch',
    { portion: { kind: 'batch' as const, amount: 0.5 } },
    1800,
    900,
  ],
])('estimates the batch and a portion %s', (_, selection, batch, portion) => {
  // Twice the recipe is 3600 kcal for 8 servings, so a serving stays at 450. Without chosen
  // servings, the recipe's 4 servings times the scale are used.
  expect(nutritionOf([flour], testSelection(selection))).toMatchObject({
    batch: { calories: batch },
    nutrients: { calories: portion },
  })
})

test('uses the written amount of ingredients that can’t be multiplied, and lists them', () => {
  // "(400 g tins)" doesn't say how many tins, so this line can't be multiplied.
  const beans = line('beans (400 g tins)', grams(200), food('Beans', 100))
  const twice = testSelection({ cookingServings: 8, batchScale: 2 })
  // The flour doubles to 1000 g, but the beans stay at 200 g, which is 200 kcal.
  expect(nutritionOf([flour, beans], twice)).toMatchObject({
    batch: { calories: 3600 + 200 },
    notScaled: ['beans (400 g tins)'],
  })
})

// The recipe makes 4 servings. That is why 5 are too many, and why 8 don't fit a scale of 1.5,
// which would make 6.
test.each([
  ['The portion is larger than the batch.', { portion: { kind: 'servings', amount: 5 } }],
  ['Measure the finished batch first.', { portion: { kind: 'grams', amount: 5 } }],
  ['The batch size and scale do not agree.', { cookingServings: 8, batchScale: 1.5 }],
  ['Enter a portion greater than zero.', { portion: { kind: 'batch', amount: 0 } }],
] as const)('gives no estimate, but the reason "%s"', (reason, selection) => {
  expect(nutritionOf([flour], testSelection(selection))).toMatchObject({
    status: 'incomplete',
    reason,
  })
})

test('gives no estimate if no ingredient has an amount, or none has a food', () => {
  // Some faulty pages print "null" as an amount.
  const bare = [line('flour', testAmount('', null)), line('milk', testAmount('null', null))]
  expect(nutritionOf(bare)).toMatchObject({ reason: RECIPE_NO_AMOUNTS_REASON })
  // This line has an amount but no food, so it fails later than the recipe above, when there is
  // nothing to add up.
  expect(nutritionOf([line('flour', grams(1))])).toMatchObject({ status: 'incomplete' })
})

// All three are above the limit of 1e7 g for one ingredient.
test.each([1e8, 1e300, Number.MAX_VALUE])('leaves out an impossible amount of %d g', (amount) => {
  const much = line('much', grams(amount), food('Flour', 360))
  expect(nutritionOf([flour, much])).toMatchObject({
    batch: { calories: 1800 },
    leftOut: [{ text: 'much', why: 'no_weight' }],
  })
  expect(nutritionOf([much])).toMatchObject({ status: 'incomplete' })
  // The limit applies to the weight as written, before scaling, so the flour itself passes here.
  // The estimate must still fail when the scale makes the batch impossibly large.
  const hugeBatch = testSelection({ cookingServings: amount * 4, batchScale: amount })
  expect(nutritionOf([flour], hugeBatch)).toMatchObject({ status: 'incomplete' })
})

test('calculates the upper end of a range', () => {
  const some = { ...testAmount('100-200 g', 100, 'g'), upperValue: 200 }
  // 100 g gives 360 kcal and 200 g gives 720. `upper` is present only if some ingredient's two
  // weights differ.
  expect(nutritionOf([line('flour', some, food('Flour', 360))])).toMatchObject({
    batch: { calories: 360 },
    upper: { batch: { calories: 720 }, batchGrams: 200 },
  })
})

const part = (value: number, unit: string | null, text = '') => ({ value, unit, text })

// A weight written beside the amount wins over the portions: the rice weighs 280 g, not 2 × 185 g.
// The 10 g "for the tin" is ignored because more words follow it inside the brackets.
test.each([
  [testAmount('1 stick', 1, 'stick'), 'butter', [], 113.4],
  [
    { ...testAmount('1 cup', 1, 'cup'), volumeConvention: 'us' },
    'flour',
    [[1, 'cup, sifted', 115]],
    115,
  ],
  [testAmount('2 cups', 2, 'cup'), 'rice (280 g)', [[1, 'cup', 185]], 280],
  [testAmount('2', 2), 'onions, about 400 g', [[1, 'onion', 110]], 400],
  [testAmount('1 stick', 1, 'stick'), 'butter (10 g for the tin)', [], 113.4],
  [testAmount('2 cloves', 2, 'cloves'), 'garlic', [[1, 'clove', 3]], 6],
  [testAmount('2', 2), 'large onions', [[1, 'onion', 150]], 300],
  [
    {
      ...testAmount('2 x 400 g tins', null),
      expression: {
        kind: 'package',
        count: part(2, null),
        size: part(400, 'g'),
        packageName: 'tin',
        edibleWeight: true,
      },
    },
    'beans',
    [],
    800,
  ],
  [
    {
      ...testAmount('about 200 g', 200, 'g'),
      expression: {
        kind: 'measure',
        part: part(200, 'g'),
        qualifiers: [{ position: 'before', text: 'about' }],
      },
    },
    'flour',
    [],
    200,
  ],
] as [Amount, string, [number, string, number][], number][])(
  'calculates the weight of "$text" of "$1" as $3 g',
  (amount, text, portions, weight) => {
    const chosen = food(
      text,
      100,
      portions.map(([count, unit, each]) => ({ amount: count, unit, grams: each })),
    )
    // The first portion is marked as the matching one. Weighing uses only its index, so "cup" can
    // stand in every row.
    const matched = portions[0] ? { ...chosen, matchingPortion: { index: 0, unit: 'cup' } } : chosen
    // Words after the comma become the preparation, so the onions row checks that a weight is
    // found there too.
    const [name = '', preparation = null] = text.split(', ')
    expect(nutritionOf([line(name, amount, matched, { preparation })])).toMatchObject({
      batchGrams: expect.closeTo(weight, 1),
    })
  },
)

test('uses an ingredient’s measured weight for the whole batch, without scaling it again', () => {
  const estimate = recipeNutrition({
    recipe: { ingredients: [flour.line], yield: 4 },
    selection: testSelection({ cookingServings: 8, batchScale: 2 }),
    evidence: new Map([['flour', evidenceOf(food('Flour', 360))]]),
    measurements: new Map([
      [
        'flour',
        {
          kind: 'ingredient_measurement',
          sourceRevisionId: 'version',
          ingredientId: 'flour',
          personalChanges: [],
          sessionChanges: [],
          recipeVersion: '',
          batchScale: 2,
          measurement: { kind: 'edible_weight', grams: 900 },
        },
      ],
    ]),
  })
  // 900 g was measured for a doubled batch. It is halved to 450 g for the recipe as written, then
  // doubled again with the batch. Skipping the first step would give 1800 g.
  expect(estimate).toMatchObject({ batchGrams: 900 })
})

test('uses the weight of one shallot for each onion if the person chose shallots as the food', () => {
  const shallot = food('Shallot', 72, [{ amount: 1, unit: 'shallot', grams: 25 }])
  const onions = testIngredient('onions', 'onions', testAmount('2', 2))
  // The shallot has no portion called "onion", so its first portion that isn't a volume is taken
  // as one piece. Two pieces of 25 g at 72 kcal per 100 g make 36 kcal.
  const saved = withTypicalWeight(shallot, onions)
  expect(nutritionOf([line('onions', onions.amount, saved)])).toMatchObject({
    batch: { calories: 36 },
  })
})
