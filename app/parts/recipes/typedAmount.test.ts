import { expect, test } from 'vitest'
import { typedAmount } from './typedAmount'

test.each([
  ['1,5 kg', 'en', 1.5],
  ['1.5 kg', 'de', 1.5],
  ['1,000 kg', 'en', 1000],
  ['1.000 kg', 'de', 1000],
  ['0,0 kg', 'en', null],
])('%j on a phone in %s is %s', (text, locale, value) => {
  const typed = typedAmount(text, locale)
  expect(typed.status === 'ok' ? typed.value.value : null).toBe(value)
})
