import { expect, test } from 'vitest'
import { testAmount, testIngredient } from '../records/testRecords'
import { buildIngredients } from './ingredientRows'
import { testRecipe } from './testRecipe'

const AS_READ = { scale: 1, units: 'original', locale: 'en-US' } as const

/** A row as it reads. */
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
  ['juice of 1 lemon', testAmount('', null), {}, 2, '|juice of 1 lemon, not scaled'],
  ['eggs plus 1 egg yolk', testAmount('2', 2), {}, 2, '2|eggs plus 1 egg yolk, not scaled'],
  ['9-inch pie crust', testAmount('', null), {}, 2, '|9-inch pie crust, not scaled'],
  ['00 flour', testAmount('200 g', 200, 'g'), {}, 2, '400 g|00 flour'],
  ['lemon juice', testAmount('2 whole', 2, 'whole'), {}, 1, 'juice of 2|lemons'],
])('%s (%o)', (text, amount, given, scale, words) => {
  expect(wordsOf([testIngredient('line', text, amount, given)], { scale })).toEqual([words])
})

test('the parts of a recipe have headings, and none where it has no parts', () => {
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

test('amounts come in the units that the person reads', () => {
  const flour = testIngredient('flour', 'beef', testAmount('1 lb', 1, 'lb'))
  expect(wordsOf([flour], { units: 'metric' })).toEqual(['455 g|beef'])
  expect(wordsOf([flour], { units: 'us' })).toEqual(['1 lb|beef'])
})
