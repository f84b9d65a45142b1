import { expect, test } from 'vitest'
import { readIngredient } from './readIngredient'
import { linkIngredientsAndTools, readStep } from './stepLine'
import { checkedStepMeasures } from './stepMeasures'
import { stepTextParts } from './stepTextParts'

const INGREDIENTS = [
  '200 g sugar',
  '100 g icing sugar',
  '2 eggs',
  '3 tbsp olive oil',
  '1 l frying oil',
  '4 peppers',
  '1 tsp Aleppo pepper',
  '1 onion finely chopped',
  '3 garlic cloves',
  '4 boneless, skinless chicken thighs',
  "2 gousses d'ail",
  '50 g parmesan râpé',
  '1 can mushroom stems and pieces',
  '1 stalk celery with leaves',
  '1 lb apples - peeled and sliced',
  '50 g pecan halves or pieces',
  '2 green chillies',
  '1 beef stock pot',
]

test.each([
  ['Whisk the eggs with the sugar for 5 to 6 minutes.', ['2 eggs', '200 g sugar'], 300, []],
  ['Dust it with icing sugar.', ['100 g icing sugar'], null, []],
  // The step doesn't say which oil.
  ['Heat the oil to 180 °C (350°F).', [], null, ['180 °C', '350°F']],
  [
    'Fry an egg in 2 tbsp olive oil, in a 20 cm pan.',
    ['eggs', 'olive oil'],
    null,
    ['2 tbsp', '20 cm'],
  ],
  // Not the Aleppo pepper.
  ['Peel the peppers.', ['4 peppers'], null, []],
  [
    'Fry the garlic in chicken stock. Add the onion, oil and herbs.',
    ['1 onion finely chopped', '3 garlic cloves'],
    null,
    [],
  ],
  ['Slice the mushrooms.', ['1 can mushroom stems and pieces'], null, []],
  ['Fry the celery.', ['1 stalk celery with leaves'], null, []],
  ['Toast the pecans.', ['50 g pecan halves or pieces'], null, []],
  ['Dot the jam over the apples.', ['1 lb apples'], null, []],
  ['Return it to the pot with the chilli.', ['2 green chillies'], null, []],
  ['Brown the chicken.', ['4 boneless, skinless chicken thighs'], null, []],
  ['Ajouter l’ail et le parmesan.', ['2 gousses ail', '50 g parmesan râpé'], null, []],
  ['Bake 2 in the oven for an hour and a half.', [], 5400, []],
])('finds ingredients, times and measures in "%s"', (text, uses, seconds, measured) => {
  const ingredients = INGREDIENTS.map((line, index) => ({
    id: String(index),
    ...readIngredient({ text: line, group: null }, 'metric'),
  }))
  // The row with "eggs" expects no amounts. A second step uses the same ingredients, so it is
  // unknown how much each step needs.
  const others = uses.includes('eggs') ? ['Add the eggs and the olive oil.'] : []
  const lines = [text, ...others].map((words, index) => ({ id: `s${index}`, ...readStep(words) }))
  const [step] = linkIngredientsAndTools({ ingredients, equipment: [], steps: lines })
  const named = step?.ingredientUses?.map(({ ingredientId, amount }) => {
    const name = ingredients.find(({ id }) => id === ingredientId)?.text
    return [amount?.text, name].filter(Boolean).join(' ')
  })
  expect(named?.sort()).toEqual(uses.toSorted())
  expect(step?.durationSeconds).toBe(seconds)
  expect(step?.measures?.map(({ start, end }) => text.slice(start, end))).toEqual(measured)
})

test('links each step to the right butter and cream if both the pastry and the filling need some', () => {
  const groups = {
    pastry: [
      '300 g plain flour',
      '150 g cold butter',
      '1 egg yolk',
      '3 tbsp water',
      '1 tbsp sour cream',
    ],
    filling: [
      '40 g butter',
      '3 tbsp plain flour',
      '1 lemon',
      '300 ml stock',
      '50 g sour cream',
      '1 egg',
    ],
  }
  const ingredients = Object.entries(groups).flatMap(([group, lines]) =>
    lines.map((text) => ({ id: text, ...readIngredient({ text, group }, 'metric') })),
  )
  const steps = [
    'Rub the butter into the flour. Add the egg yolk, the water and the sour cream.',
    'Melt the butter, stir in the flour, then the stock, the lemon and the sour cream.',
  ].map((text) => ({ id: text, ...readStep(text) }))
  const linked = linkIngredientsAndTools({ ingredients, equipment: [], steps })
  const uses = linked.map((step) => step.ingredientUses?.map(({ ingredientId }) => ingredientId))
  expect(uses).toEqual([groups.pastry, groups.filling.slice(0, 5)])
})

test.each([
  ['Grease a 9x13-inch pan.', 'Grease a 23 cm x 33 cm pan.'],
  ['Grease a 9 by 13 inch pan.', 'Grease a 23 cm x 33 cm pan.'],
  ['Take a 5- to 6-quart pot.', 'Take a 4.75–5.7 l pot.'],
  ['Take a 5- or 6-quart pot.', 'Take a 5- or 6-quart pot.'],
  ['Preheat the oven to 350 degrees F.', 'Preheat the oven to 175°C.'],
  ['Preheat the oven to 350 degrees.', 'Preheat the oven to 175°C.'],
  ['Bake in a 350 degree oven.', 'Bake in a 175°C oven.'],
  ['Bake at 400°F, reduce to 250 and bake on.', 'Bake at 205°C, reduce to 120°C and bake on.'],
  [
    'Fry at 350°F until it reads 165°, and turn it 180 degrees.',
    'Fry at 175°C until it reads 75°C, and turn it 180 degrees.',
  ],
  ['Bake at 180 until done, fry 300 g.', 'Bake at 180 until done, fry 300 g.'],
  ['Bake at 350 degrees Farenheit.', 'Bake at 350 degrees Farenheit.'],
  ['Beat 8 oz. cream cheese with 1-1/2 cups sugar.', 'Beat 225 g cream cheese with 355 ml sugar.'],
  ['Chill at 4C with 2 C water.', 'Chill at 4C with 475 ml water.'],
  ['Add 1.500 g Mehl.', 'Add 1.500 g Mehl.'],
  ['Add 1 lb 4 oz beef.', 'Add 1 lb 4 oz beef.'],
  ['Fill a 12-cup muffin tin.', 'Fill a 12-cup muffin tin.'],
])('for metric readers, “%s” becomes “%s”', (text, metric) => {
  const parts = stepTextParts(text, readStep(text).measures, { units: 'metric', locale: 'en-US' })
  expect(parts.map((part) => part.text).join('')).toBe(metric)
})

test('ignores the measure “13-inch”, which older recipes stored for “9x13-inch”', () => {
  const text = 'Grease a 9x13-inch pan.'
  const half = { start: 11, end: 18, value: 13, unit: 'in', kind: 'length' }
  expect(text.slice(half.start, half.end)).toBe('13-inch')
  expect(checkedStepMeasures(text, [half])).toEqual([])
})
