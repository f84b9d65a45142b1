import { expect, test } from 'vitest'
import { formatRecipeAmount } from '../recipes/amounts/formatRecipeAmount'
import { testAmount } from '../recipes/records/testRecords'
import { roundUpPieces } from './roundUpPieces'
import { totalAmounts } from './totalAmounts'

const tin = (count: number) => {
  const part = (value: number, unit: string | null) => ({ value, unit, text: '' })
  const size = part(400, 'g')
  const packages = { kind: 'package', count: part(count, null), size, packageName: 'tin' } as const
  return { ...testAmount(`${count} × 400 g tin`, count, 'tin'), expression: packages }
}
const none = testAmount('', null)

test.each([
  ['2 and 1', [testAmount('2', 2), testAmount('1', 1)], ['3']],
  ['2 and 150 g', [testAmount('2', 2), testAmount('150 g', 150, 'g')], ['2', '150 g']],
  ['1 kg and 250 g', [testAmount('1 kg', 1, 'kg'), testAmount('250 g', 250, 'g')], ['1.25 kg']],
  ['20 ml and 2 l', [testAmount('20 ml', 20, 'ml'), testAmount('2 l', 2, 'l')], ['2.02 l']],
  [
    '2–3 and about 1',
    [{ ...testAmount('2–3', 2), upperValue: 3 }, testAmount('about 1', 1)],
    ['3–4'],
  ],
  ['tins', [tin(1), tin(2)], ['3 × 400 g tins']],
  ['200 ml and an unknown amount', [testAmount('200 ml', 200, 'ml'), null], ['200 ml', 'more']],
  ['only unknown amounts', [none, testAmount('to taste', null)], ['more']],
  ['an absurdly large amount', [testAmount('1e12', 1e12), testAmount('2', 2)], ['2', 'more']],
])('adds up %s', (_what, amounts, expected) => {
  const total = totalAmounts(amounts.map((amount) => ({ amount, scale: 1 })))
  const texts = total.amounts.map((amount) => formatRecipeAmount(amount, 'en'))
  expect([...texts, ...(total.hasMore ? ['more'] : [])]).toEqual(expected)
})

test.each([
  ['onions', testAmount('5½', 5.5), 5 / 3, '10'],
  ['whole onions', testAmount('9', 9), 1 / 3, '3'],
  ['tins', tin(1), 5 / 3, '2 × 400 g tins'],
  ['tins of unknown size', testAmount('1 tin', 1, 'tin'), 0.5, '1 tin'],
  ['garlic', testAmount('2 cloves', 2, 'clove'), 4 / 3, '3 cloves'],
  ['flour', testAmount('1 cup', 1, 'cup'), 0.5, '0.5 cup'],
])('rounds up what is only sold whole: %s', (_what, amount, scale, expected) => {
  const [total = amount] = totalAmounts([{ amount, scale }]).amounts
  expect(formatRecipeAmount(roundUpPieces(total), 'en')).toBe(expected)
})

test.each([Number.MAX_VALUE, Number.MIN_VALUE, 1e300, 0, -1, Number.NaN])(
  'a scale of %s never makes an amount unreadable',
  (scale) => {
    const amounts = [testAmount('2', 2), testAmount('1e12 g', 1e12, 'g'), tin(5)]
    const needs = [...amounts, ...amounts].map((amount) => ({ amount, scale }))
    const texts = totalAmounts(needs).amounts.map((amount) => formatRecipeAmount(amount, 'en'))
    for (const text of texts) expect(text).toMatch(/^[\d.,]{1,12}( |$)/)
  },
)
