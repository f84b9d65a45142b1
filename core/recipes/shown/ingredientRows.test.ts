import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { processorTime } from '../../values/testProcessorTime'
import { readIngredient } from '../amounts/readIngredient'
import { numbersInWords } from '../amounts/writtenNumbers'
import { testAmount, testIngredient } from '../records/testRecords'
import { buildIngredients } from './ingredientRows'
import { testRecipe } from './testRecipe'

const AS_READ = { scale: 1, units: 'original', locale: 'en-US' } as const

function wordsOf(
  ingredients: ReturnType<typeof testIngredient>[],
  options: Partial<Parameters<typeof buildIngredients>[1]> = {},
): string[] {
  return buildIngredients(testRecipe({ ingredients }), { ...AS_READ, ...options }).map((row) =>
    row.kind === 'group' ? `# ${row.label}` : `${row.amount}|${row.name}${row.preparation ?? ''}`,
  )
}

test.each([
  ['2 eggs', testAmount('2', 2), {}, 1, '2|eggs'],
  ['2 eggs', testAmount('2', 2), {}, 0.5, '1|egg'],
  [
    '2 cloves garlic',
    testAmount('2', 2),
    { preparation: 'crushed' },
    0.5,
    '1 clove|garlic, crushed',
  ],
  [
    '200 g butter',
    testAmount('200 g', 200, 'g'),
    { preparation: 'softened' },
    1.5,
    '300 g|butter, softened',
  ],
  ['salt', testAmount('a pinch', null), { optional: true }, 2, '|salt, a pinch, optional'],
  ['beans', testAmount('1-2 tins', null), {}, 2, '1-2 tins|beans, not scaled'],
  ['9-inch pie crust', testAmount('', null), {}, 2, '|9-inch pie crust, not scaled'],
  ['00 flour', testAmount('200 g', 200, 'g'), {}, 2, '400 g|00 flour'],
  ['beef', testAmount('1/3 lb', 1 / 3, 'lb'), {}, 1, '⅓ lb|beef'],
  [
    'beef',
    readIngredient({ text: '1 lb 2 oz beef', group: null }, 'us').amount,
    {},
    1,
    '1 lb 2 oz|beef',
  ],
  ['lemon juice', testAmount('2 whole', 2, 'whole'), {}, 1, 'juice of 2|lemons'],
])('shows "%s" times $3 as "$4"', (text, amount, given, scale, words) => {
  expect(wordsOf([testIngredient('line', text, amount, given)], { scale })).toEqual([words])
})

function doubled(text: string): string {
  const line = readIngredient({ text, group: null }, 'us')
  return wordsOf([testIngredient('line', line.text, line.amount, line)], { scale: 2 }).join()
}

test.each([
  ['2 2 lb chickens', '4|2 lb chickens'],
  ['2 lb 2 inch thick steak', '4 lb|2 inch thick steak'],
  ['1 lb 14 oz beef', '3¾ lb|beef'],
  ['half & half, 1 cup', '2 cups|half & half'],
  ['1 3-4 lb chicken', '2|3-4 lb chicken'],
  ['1 chicken (4 lb)', '2|chickens (4 lb each)'],
  ['4 (4 to 5 oz) fillets', '8 fillets|(4 to 5 oz each)'],
  ['2 cans (28 ounces total) beans', '4 cans|(56 ounces total) beans'],
  ['1 lb shrimp (16/20 count)', '2 lb|shrimp (16/20 count)'],
  ['12 ounces 340g squash', '24 oz|squash'],
  ['1/12 can beans', '⅙ can|beans'],
  ['2 (about 3 lb) squashes', '4|squashes (about 6 lb)'],
  ['1 onion, diced (1½ cups/200 grams)', '2|onions, diced (3 cups/400 grams)'],
  ['2 lb shrimp (16-20 per lb)', '4 lb|shrimp (16-20 per lb)'],
  ['5 to 6 cups/1.2 to 1.4 liters stock', '10–12 cups|stock'],
  ['4 breasts, about 6 ounces each', '8|breasts, about 6 ounces each'],
  ['4 potatoes, about 8 oz (225 g) each', '8|potatoes, about 8 oz (225 g) each'],
  ['2 lb thighs (6 to 8)', '4 lb|thighs (12–16)'],
  ['10 thighs (2 lb. 3 oz.), halved', '20|thighs (4 lb 6 oz), halved'],
  ['2 cups flour (10 ounces; 280g)', '4 cups|flour (20 ounces; 560g)'],
  ['1 onion (1 cup chopped)', '2|onions (2 cups chopped)'],
  ['3 potatoes (1,200 g)', '6|potatoes (2,400 g)'],
  ['2 ducks (1.200 g or 1 200 g)', '4|ducks (2,400 g or 2,400 g)'],
  ['2 tins beans (400 g)', '4 tins|beans (400 g)'],
  ['2 tins (800 g) beans', '4 × 400 g tins|beans'],
  ['400 g x 2 tins beans', '4 × 400 g tins|beans'],
  ['sugar 50 g plus 2 tbsp', '100 g + 4 tbsp|sugar'],
  ['2 tins beans (2 x 400 g)', '4 tins|beans (4 x 400 g)'],
  ['1 egg, plus 1 egg yolk', '2|eggs, plus 2 egg yolks'],
  ['1 tbsp fresh or 1 tsp dried thyme', '2 tbsp|fresh or 2 tsp dried thyme'],
  ['Salt &1/2 tsp pepper', '|Salt &1 tsp pepper'],
  ['4-6 oz salmon fillets', '|4-6 oz salmon fillets, not scaled'],
  ['1 cup 1:1 gluten-free flour', '2 cups|1:1 gluten-free flour'],
  ['Juice of half a lemon', '|Juice of 1 lemon'],
  ['300 g squash (about half a squash)', '600 g|squash (about 1 squash)'],
  ['2 eggs plus one yolk', '4|eggs plus 2 yolks'],
  ['1 lb beef -1 1/2 teaspoons salt', '2 lb|beef -3 teaspoons salt'],
  [
    '200 g tinned tomatoes (or 3 tomatoes chopped)',
    '400 g|tinned tomatoes (or 6 tomatoes chopped)',
  ],
  ['1 tsp yeast (from one ¼ ounce envelope)', '2 tsp|yeast (from 2 × ¼ oz envelopes)'],
  ['2 ¼ oz envelopes yeast', '|2 ¼ oz envelopes yeast, not scaled'],
  ['1¾ cups (one 15-ounce can) pumpkin', '3½ cups|(2 × 15 oz cans) pumpkin'],
  ['1 15 oz can + 1 8 oz can beans', '2 × 15 oz cans|+ 2 × 8 oz cans beans'],
  ['10 oz beans (400 g tins)', '10 oz|beans (400 g tins), not scaled'],
  ['½ box (8 oz) pasta', '½ box|pasta (8 oz), not scaled'],
  ['2 small cans (5 oz) tuna', '4|small cans (5 oz) tuna'],
  ['1 can (15 oz/1½ cups) corn', '2 cans|corn (15 oz / 1½ cups each)'],
  ['2 tsp/20g salt', '4 tsp|salt (40g)'],
  ['4 pavés (150 g chacun)', '8|pavés (150 g chacun)'],
  ['2 potatoes, 300 g', '4|potatoes, 600 g'],
  ['1 turkey, 12 to 14 pounds', '2|turkey, 12 to 14 pounds each'],
  ['4 salmon fillets, 6 oz', '8|salmon fillets, 6 oz'],
  ['4 salmon fillets (2 lb)', '8|salmon fillets (4 lb)'],
  ['2 chicken breasts (8 oz)', '2|chicken breasts (8 oz), not scaled'],
  ['2 onions, one sliced and one diced', '4|onions, 2 sliced and 2 diced'],
  ['4 tbsp butter (2 for the pan)', '8 tbsp|butter (4 for the pan)'],
  ['one 1 1/2-pound steak', '2|1 1/2-pound steaks'],
  ['1 2x4 cm strip kombu', '2|2x4 cm strip kombu'],
  ['one 2½-pound chicken', '2|2½-pound chickens'],
  ['2-ish cups water', 'about 4 cups|water'],
  ['2+ cups water', 'at least 4 cups|water'],
  ['4carrots, diced', '8|carrots, diced'],
  ['2, 14.5 oz cans broth', '4 × 14½ oz cans|broth'],
  ['500 g Dinkelmehl 630', '1,000 g|Dinkelmehl 630'],
  ['1 lb 90 percent lean beef', '2 lb|90 percent lean beef'],
  ['6 eggs (or 5 extra large)', '12|eggs (or 10 extra large)'],
  ['6 pack of beer', '|6 pack of beer, not scaled'],
  ['1 pack of beef mince', '2 packs|beef mince'],
  ['2 cloves garlic ($0.16)', '4 cloves|garlic ($0.16)'],
  ['1 packet yeast or 20 g fresh yeast', '2 packets|yeast or 40 g fresh yeast'],
  ['1 can beans (15 oz or 425 g)', '2 cans|beans (15 oz or 425 g)'],
  ['1½ lb potatoes (2 large russets)', '3 lb|potatoes (4 large russets)'],
  ['20 g kombu (one 10 cm piece)', '40 g|kombu (2 × 10 cm pieces)'],
  ['2 x 100-120g/3½-4oz steaks', '4|100-120g/3½-4oz steaks'],
  ['6 garlic cloves + 1 inch ginger', '12|garlic cloves + 2 inch ginger'],
  ['1 onion + 2 carrots + 3 leeks', '2|onions + 4 carrots + 6 leeks'],
  ['1 egg beaten with 1 tbsp water', '2|eggs beaten with 2 tbsp water'],
  ['11/2 cups rice (about 11/4 lb)', '3 cups|rice (about 2½ lb)'],
  ['1 lemon, zest grated to get 1 tsp', '2|lemons, zest grated to get 2 tsp'],
  ['500 ml stock (from 1 cube)', '1,000 ml|stock (from 2 cubes)'],
  ['1 lb 80/20 beef, cut into 2 cm cubes', '2 lb|80/20 beef, cut into 2 cm cubes'],
  ['1 tsp chilli (optional, see note 4)', '2 tsp|chilli (see note 4), optional'],
  ['a large egg', '2|large eggs'],
  ['a carrot, diced', '2|carrots, diced'],
  ['a kohlrabi', '|a kohlrabi, not scaled'],
  ['a few basil leaves', '|a few basil leaves'],
  ['a little lemon zest', '|a little lemon zest'],
  ['7-15 oz cans beans', '14 × 15 oz cans|beans'],
  ['12-15 oz cans of beans', '|12-15 oz cans of beans, not scaled'],
  ['Saft von 1 Zitrone', '|Saft von 2 Zitronen'],
  ['Saft von 1 Pampelmuse', '|Saft von 1 Pampelmuse, not scaled'],
  ['1 500 g flour', '|1 500 g flour, not scaled'],
  ['2 1/2‑inch thick steaks', '|2 1/2-inch thick steaks, not scaled'],
])('for twice the servings, shows “%s” as “%s”', (text, row) => {
  expect(doubled(text)).toBe(row)
})

test('doubles every amount in a line, but no other numbers', async () => {
  const number = fc.oneof(
    fc.integer({ min: 2, max: 9 }),
    fc.integer({ min: 1, max: 60 }).map((fifties) => fifties * 50),
  )
  const [DOUBLED, UNCHANGED] = [2, 1]
  const further = fc.constantFrom<[string, number]>(
    ['(# grams)', DOUBLED],
    ['(about # oz)', DOUBLED],
    ['(#g)', DOUBLED],
    ['or # ounces honey', DOUBLED],
    [', plus # tbsp for the tin', DOUBLED],
    ['(with # eggs)', DOUBLED],
    ['(#%)', UNCHANGED],
    [', cut into #-inch pieces', UNCHANGED],
    [', soaked for # minutes', UNCHANGED],
    ['(see note #)', UNCHANGED],
  )
  const first = fc.constantFrom('# cups sugar', 'Sugar: # cups', '# large onions', '# EL Öl')
  await fc.assert(
    fc.property(first, number, further, number, (start, count, [end, times], other) => {
      const written = (value: number) => value.toLocaleString('en-US')
      const text = `${start.replace('#', written(count))} ${end.replace('#', written(other))}`
      expect(numbersInWords(doubled(text)), text).toEqual([count * 2, other * times])
    }),
    { seed: 1, numRuns: 500 },
  )
})

test('handles very long lines quickly', () => {
  const time = processorTime(() => {
    for (const part of ['1 ', '(', '1/', 'a ', '1,', '½ ', '- ', '1 lb ', 'c. ', 'of 1 x '])
      wordsOf([testIngredient('line', part.repeat(10_000), testAmount('1', 1))], { scale: 2 })
  })
  expect(time).toBeLessThan(5000)
})

test('shows headings only if the recipe has sections', () => {
  const line = (id: string, group: string | null) =>
    testIngredient(id, id, testAmount('1', 1), { group })
  expect(wordsOf([line('egg', 'Dough'), line('onion', 'Filling')])).toEqual([
    '# Dough',
    '1|egg',
    '# Filling',
    '1|onion',
  ])
  expect(wordsOf([line('egg', null), line('onion', null)])).toHaveLength(2)
})

test('converts amounts to the person’s units', () => {
  const beef = testIngredient('beef', 'beef', testAmount('1 lb', 1, 'lb'))
  expect(wordsOf([beef], { units: 'metric' })).toEqual(['455 g|beef'])
  expect(wordsOf([beef], { units: 'us' })).toEqual(['1 lb|beef'])
})

test.each([
  ['1 1/3 cups (167 g) flour', 'metric', '335 g|flour'],
  ['1 1/3 cups (167 g) flour', 'us', '2⅔ cups|flour (335 g)'],
  ['250 g (2 cups) flour, sifted', 'us', '4 cups|flour, sifted'],
] as const)('doubles %j in %s units', (text, units, words) => {
  const line = readIngredient({ text, group: null }, 'us')
  const ingredient = testIngredient('line', line.text, line.amount, line)
  expect(wordsOf([ingredient], { scale: 2, units })).toEqual([words])
})
