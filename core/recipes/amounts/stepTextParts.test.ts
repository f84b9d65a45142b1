import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import type { StepMeasure } from '../records/recordContents'
import { countedFood } from './stepAmounts'
import { checkedStepMeasures } from './stepMeasures'
import { stepTextLabel, stepTextParts } from './stepTextParts'
import { numbersInWords } from './writtenNumbers'

type Measured = [value: number, unit: string, kind?: string, upperValue?: number]

function measureOf(
  text: string,
  words: string,
  [value, unit, kind = 'mass', upperValue]: Measured,
): StepMeasure {
  const start = text.indexOf(words)
  return { start, end: start + words.length, value, unit, kind, upperValue }
}

test('converts a measure to the reader’s units', () => {
  const text = 'Bake at 350°F for 20 minutes.'
  const measures = [measureOf(text, '350°F', [350, '°F', 'temperature'])]
  const parts = stepTextParts(text, measures, { units: 'metric', locale: 'en-US' })
  expect(parts).toEqual([
    { text: 'Bake at ', from: null },
    { text: '175°C', from: '350°F' },
    { text: ' for 20 minutes.', from: null },
  ])
  expect(stepTextLabel(parts)).toBe('Bake at 175°C (from the recipe: 350°F) for 20 minutes.')
})

test.each([
  ['Add 200 ml of the milk.', 'Add 400 ml of the milk.'],
  ['Mix 100g sugar, 2 eggs and 1 tsp. vanilla.', 'Mix 200g sugar, 4 eggs and 2 tsp vanilla.'],
  ['Add 200 g (7 oz) butter', 'Add 400 g (14 oz) butter'],
  ['Die 3 Eier mit 2 EL Öl 10 Minuten braten.', 'Die 6 Eier mit 4 EL Öl 10 Minuten braten.'],
  ['Zwei Eier mit drei Löffel Öl verrühren.', '4 Eier mit 6 Löffel Öl verrühren.'],
  ['Mit 3 gr. Eiern verrühren.', 'Mit 6 gr. Eiern verrühren.'],
  ['Die Milch an 200 g Mehl geben.', 'Die Milch an 400 g Mehl geben.'],
  ['Zwei bis drei Eier, 2 bis 3 EL Öl.', '4–6 Eier, 4–6 EL Öl.'],
  ['Add half tsp salt and 2 and half cups milk.', 'Add 1 tsp salt and 5 cups milk.'],
  ['Add one-half tsp salt and two to three cups milk.', 'Add 1 tsp salt and 4–6 cups milk.'],
  ['Add between 1 and 2 cups oil.', 'Add between 2 and 4 cups oil.'],
  ['Add 1,000 ml water or 1 000 ml milk.', 'Add 2,000 ml water or 2,000 ml milk.'],
  ['Fry 500 g chicken pieces.', 'Fry 1,000 g chicken pieces.'],
  ['Slice 4 baby dill pickles.', 'Slice 8 baby dill pickles.'],
  ['Add 2 cups flour ½ cup at a time.', 'Add 4 cups flour ½ cup at a time.'],
  ['Add the juice of half a lemon.', 'Add the juice of 1 lemon.'],
  ['Whisk in 2 eggs, one at a time.', 'Whisk in 4 eggs, one at a time.'],
  ['Smear with ¼ tsp each of salt and chilli.', 'Smear with ½ tsp each of salt and chilli.'],
  ['Divide into 12 balls of 50 g each.', 'Divide into 24 balls of 50 g each.'],
  ['Beating after each, add 1 cup flour.', 'Beating after each, add 2 cups flour.'],
  ['Add 2-15 oz cans of beans.', 'Add 4 × 15 oz cans of beans.'],
  ['Chop an onion, and one carrot.', 'Chop 2 onions, and 2 carrots.'],
  ['Put an onion ring on top.', 'Put an onion ring on top.'],
  ['Add 12-15 oz cans of beans.', 'Add 12-15 oz cans (not scaled) of beans.'],
  [
    'Add the 400g tin of beans and half a tin of water.',
    'Add the 2 × 400 g tins of beans and 1 tin of water.',
  ],
  [
    'Beat two Eier, the flour (2 cups) and a tablespoon of oil.',
    'Beat 4 Eier, the flour (4 cups) and 2 tablespoons of oil.',
  ],
  ['Die Eier (3) schlagen.', 'Die Eier (6) schlagen.'],
  ['Brown the 4 thighs, and fill 12 rice papers.', 'Brown the 8 thighs, and fill 24 rice papers.'],
  [
    'Divide 2 tbsp jam among them, on one side of each.',
    'Divide 4 tbsp jam among them, on one side of each.',
  ],
  ['Slice 1 of the 4 Eier, then the other 3.', 'Slice 2 of the 8 Eier, then the other 6.'],
  [
    'Add ¾ of a cup of oil and two and a half cups of rice.',
    'Add 1½ cups of oil and 5 cups of rice.',
  ],
  ['Form a paste and stir into 500 ml milk.', 'Form a paste and stir into 1,000 ml milk.'],
  ['Zest 1 and juice 2.', 'Zest 2 and juice 4.'],
  ['Add 1 inch ginger or 1" cinnamon.', 'Add 2 inch ginger or 2" cinnamon.'],
  ['Divide between 4 plates. Serves 4.', 'Divide between 8 plates. Serves 8.'],
  ['Add 3 or 4 baby dill pickles.', 'Add 6–8 baby dill pickles.'],
  ['Add 2lb 12oz beef or 1 lb 3 oz veal.', 'Add 5½ lb beef or 2 lb 6 oz veal.'],
  [
    'Add the eggs one at a time, then 1 cup sugar.',
    'Add the eggs one at a time, then 2 cups sugar.',
  ],
  [
    'Couper en 8 boules de 60 g, puis ajouter 2 gousses d’ail.',
    'Couper en 16 boules de 60 g, puis ajouter 4 gousses d’ail.',
  ],
  // These stay as they are.
  ...[
    'Bake at 350 until flour browns, roast at 400 until potatoes are done, and turn it to 5 and flour it.',
    'Repeat step 2 flour first, and use a no. 8 flour sieve.',
    'Toss it with 2 spoons, or 2 forks flour and all, on 2 sheets of baking paper.',
    'Pour ¼ cup of the batter onto the griddle.',
    'Ladle 60 ml (¼ cup) batter into the pan.',
    'Put a tablespoon of the filling in the middle, and fold.',
    'Pour it into a 500 ml jar, and take 1 tbsp of oil for frying each.',
    'Pour it into two large 500 ml jars, and seal them.',
    'Put 1 tbsp jam in the middle of a pancake.',
    'Working with one wrapper at a time, add 1 tbsp jam.',
    'Use a slow cooker (6 quarts or larger), and a 60 ml (¼ cup) measure.',
    'Take 50 g of the mixture and roll it into a ball.',
    'For 2 people take 1 cup sugar.',
    'Put 1 tbsp of the filling on each round.',
    'Fill each with 1 tbsp of jam.',
    'Soak one rice paper in water.',
    'Jeweils zwei Löffel Teig in die Pfanne geben.',
    'Give everyone 3 Eier, or serve 2 Eier each.',
    'Divide it between the 2 tins.',
    'Pour in ¼ cup batter per pancake.',
    'Add flour, ¼ cup at a time.',
    'Add ¼ of the butter and 1/2 the flour.',
    'Divide it into two equal parts. To one part, add the cocoa.',
    'Cut the shallots into 1/8 parts.',
    'Part it in 80 g pieces, or balls of about 60 g, on 2 baking sheets.',
    'Shape it into 60 g pucks on 2 large sheets of foil.',
    'Grease a 1.5 litre/2½ pint pudding basin and can it at 10 lb pressure.',
    'Line a 900g/2lb loaf tin and a 7-quart (6½ liters) slow cooker.',
    'Mix it in a 4 quart Dutch oven, or in a 3 quart casserole.',
    'Cook until 74C/165F inside, and keep it at 4 C.',
    'Add the remaining 2/3.',
    'Préchauffer le four thermostat 6 (180°C), et ajouter 1/3 du fromage.',
    'Backofen auf 200 (180 Umluft) heizen, 2/3 des Teiges in 12 Scheiben schneiden.',
    'Bake at 180C/160C fan/gas 4 for 25 to 30 more minutes (see note 2).',
    'Stir for a minute or two more.',
    'Etwa 8 Minuten braten, bei 25 C abkühlen.',
    'Proof it at 70F (21C), and add Chinese five spice.',
    'Étape 1 Eier',
    'Use a cookie scoop (3 tbsp), or roll 1 tbsp-sized balls.',
  ].map((text) => [text, text]),
])('for twice the servings, “%s” becomes “%s”', (text, doubled) => {
  const foods = [
    countedFood('Eier', { value: 3, unit: null }),
    countedFood('baby dill pickles, sliced', { value: 4, unit: null }),
    countedFood('boneless, skinless chicken thighs', { value: 4, unit: null }),
    countedFood('rice papers', { value: 12, unit: null }),
    countedFood('onion', { value: 1, unit: null }),
    countedFood('carrot', { value: 1, unit: null }),
    countedFood('flour', { value: 200, unit: 'g' }),
    countedFood('Öl zum Braten', { value: null, unit: null }),
    countedFood('five spice', { value: null, unit: null }),
  ]
  const options = { units: 'original', locale: 'en-US', scale: 2, foods: () => foods } as const
  const parts = stepTextParts(text, undefined, options)
  expect(parts.map((part) => part.text).join('')).toBe(doubled)
})

test('scales each amount in a step with the servings, and nothing else', async () => {
  const words = fc.constantFrom<[string, number]>(
    ['Add # g sugar', 2],
    ['Stir in #ml of the milk', 2],
    ['Beat # eggs', 2],
    ['Put in # tbsp oil', 2],
    ['Heat to #°C', 1],
    ['Boil for # minutes', 1],
    ['Use a # cm tin', 1],
    ['Put # g on each plate', 1],
  )
  const value = fc.integer({ min: 1, max: 60 }).map((fifties) => fifties * 50)
  await fc.assert(
    fc.property(fc.array(fc.tuple(words, value), { minLength: 1, maxLength: 4 }), (sentences) => {
      const text = sentences
        .map(([[sentence], number]) => `${sentence.replace('#', number.toLocaleString('en-US'))}. `)
        .join('')
      const parts = stepTextParts(text, undefined, { units: 'original', locale: 'en', scale: 2 })
      expect(numbersInWords(parts.map((part) => part.text).join('')), text).toEqual(
        sentences.map(([[, times], number]) => number * times),
      )
    }),
    { seed: 1, numRuns: 300 },
  )
})

test('writes scaled numbers as the reader’s language does', () => {
  const options = { units: 'original', locale: 'de', scale: 2 } as const
  const parts = stepTextParts('1.500 g Mehl und 750 g Zucker mischen.', undefined, options)
  expect(parts.map(({ text }) => text).join('')).toBe('3.000 g Mehl und 1.500 g Zucker mischen.')
})

test('writes the size of a dish in the singular', () => {
  const text = 'Use a 2 litre dish.'
  const measures = [measureOf(text, '2 litre', [2, 'litre', 'volume'])]
  const parts = stepTextParts(text, measures, { units: 'us', locale: 'en-US' })
  expect(parts.map((part) => part.text).join('')).toBe('Use an 8½ cup dish.')
})

test('scales an amount only once if it is converted too', () => {
  const text = 'Add 1 cup milk, heat to 350°F.'
  const measures = [
    measureOf(text, '1 cup', [1, 'cup', 'volume']),
    measureOf(text, '350°F', [350, '°F', 'temperature']),
  ]
  const options = { units: 'metric', locale: 'en-US', scale: 2 } as const
  expect(stepTextLabel(stepTextParts(text, measures, options))).toBe(
    'Add 475 ml (from the recipe: 1 cup) milk, heat to 175°C (from the recipe: 350°F).',
  )
})

test.each([
  [
    'Add 2-15 oz cans of beans.',
    '2-15 oz',
    [2, 'oz', 'mass', 15],
    1,
    'Add 2 × 425 g cans of beans.',
  ],
  [
    'Line an 8½ x 4½-inch tin.',
    '8½ x 4½-inch',
    [4.5, 'in', 'length'],
    1,
    'Line a 22 cm x 11 cm tin.',
  ],
  ['Line a 7-inch tin.', '7-inch', [7, 'in', 'length'], 1, 'Line an 18 cm tin.'],
  ['Line 2 x 9-inch tins.', '2 x 9-inch', [9, 'in', 'length'], 1, 'Line 2 x 23 cm tins.'],
  ['Add 2 (15-ounce) cans of beans.', '15-ounce', [15, 'oz'], 1, 'Add 2 (425 g) cans of beans.'],
  ['Add 2 (15-ounce) cans of beans.', '15-ounce', [15, 'oz'], 2, 'Add 4 × 425 g cans of beans.'],
] as [string, string, Measured, number, string][])(
  'converts the sizes in “%s” and multiplies the count by $3',
  (text, words, measured, scale, written) => {
    const options = { units: 'metric', locale: 'en-US', scale } as const
    const parts = stepTextParts(text, [measureOf(text, words, measured)], options)
    expect(parts.map((part) => part.text).join('')).toBe(written)
  },
)

test.each([
  [
    'Add 200 g (7 oz) butter',
    [
      ['200 g', [200, 'g']],
      ['7 oz', [7, 'oz']],
    ],
  ],
  [
    'Add 200 g or 7 oz',
    [
      ['200 g', [200, 'g']],
      ['7 oz', [7, 'oz']],
    ],
  ],
  [
    'Add 1 cup (120 g) flour',
    [
      ['1 cup', [1, 'cup', 'volume']],
      ['120 g', [120, 'g']],
    ],
  ],
  ['Add 2 tbsp oil', [['2 tbsp', [2, 'tbsp', 'volume']]]],
  ['Add 3 of the 4 cups of stock', [['4 cups', [4, 'cup', 'volume']]]],
  [
    'Bake at 350F, 180C',
    [
      ['350F', [350, '°F', 'temperature']],
      ['180C', [180, '°C', 'temperature']],
    ],
  ],
  ['1/2 c. à café de sel', [['1/2 c', [0.5, 'cup', 'volume']]]],
  [
    'Add 1 lb. 4 oz beef',
    [
      ['1 lb', [1, 'lb']],
      ['4 oz', [4, 'oz']],
    ],
  ],
  ['Add salt', []],
  ['', []],
] as [string, [string, Measured][]][])('converts no measures in “%s”', (text, found) => {
  const measures = found.map(([words, measured]) => measureOf(text, words, measured))
  for (const units of ['metric', 'us'] as const)
    expect(stepTextParts(text, measures, { units, locale: 'en-US' })).toEqual([
      { text, from: null },
    ])
})

test.each([
  ['2½ kg', [2.5, 'kg']],
  ['1-2 kg', [1, 'kg', 'mass', 2]],
  ['2 kilos', [2, 'kg']],
  ['9" pan', [9, 'in', 'length']],
  ['180ºC', [180, '°C', 'temperature']],
] as [string, Measured][])('keeps the correct measure of “%s”', (text, measured) => {
  expect(checkedStepMeasures(text, [measureOf(text, text, measured)])).toHaveLength(1)
})

test.each([
  ['2½ kg', [2, 'kg']],
  ['1-2 kg', [1, 'kg', 'mass', 1]],
  ['2 kg', [2, 'g']],
  ['2 cups', [2, 'cup', 'length']],
  ['2 handfuls', [2, 'handful']],
] as [string, Measured][])('drops a wrong measure of “%s”', (text, measured) => {
  expect(checkedStepMeasures(text, [measureOf(text, text, measured)])).toEqual([])
})

test('doesn’t read “-18°C” as 18 °C, and adds the lower end of “180 or 200°C”', () => {
  const text = 'Freeze at -18°C, bake at 180 or 200°C'
  const frost = measureOf(text, '18°C', [18, '°C', 'temperature'])
  const upper = measureOf(text, '200°C', [200, '°C', 'temperature'])
  const heat = measureOf(text, '180 or 200°C', [180, '°C', 'temperature', 200])
  expect(checkedStepMeasures(text, [frost, upper])).toEqual([heat])
})

test('drops measures that overlap or go beyond the text', () => {
  const text = '2 kg'
  const measure = measureOf(text, text, [2, 'kg'])
  const wrong = { ...measure, value: 3 }
  expect(checkedStepMeasures(text, [wrong, measure, measure, { ...measure, end: 9 }])).toEqual([
    measure,
  ])
})

test.each([
  ['1 1/2 cups, ¾ tsp and 1,5 l', [1.5, 0.75, 1.5]],
  ['1/0', []],
  ['2 ½ or 10.5', [2.5, 10.5]],
  ['1,500 or 0,125', [1500, 0.125]],
])('finds the numbers in %j', (text, numbers) => {
  expect(numbersInWords(text)).toEqual(numbers)
})
