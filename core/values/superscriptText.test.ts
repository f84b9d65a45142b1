import { expect, test } from 'vitest'
import { subscriptText, superscriptText } from './superscriptText'

test.each([
  ['10^{−23} J', '10⁻²³ J'],
  ['10^{-19}', '10⁻¹⁹'],
  ['10^{6.5}', '10^(6.5)'],
  ['2^{√2}', '2^(√2)'],
  ['x^{n+1}', 'xⁿ⁺¹'],
  ['e^{kt}', 'eᵏᵗ'],
  ['e^{iπ}', 'e^(iπ)'],
  ['Ca^{2+}', 'Ca²⁺'],
  ['1^{1}/2 cups', '1 1/2 cups'],
  ['the 1^{st}', 'the 1st'],
  ['20^{o}C', '20°C'],
  ['Soap^{®}', 'Soap®'],
  ['he said^{[1]}', 'he said[1]'],
  ['101_{2} = 5', '101₂ = 5'],
  ['log_{2}8', 'log₂8'],
  ['x_{n+1}', 'xₙ₊₁'],
  ['12_{base 3}', '12_(base 3)'],
  ['1/_{2} cup', '1/2 cup'],
  ['CO_{2}', 'CO2'],
  ['v_{max}', 'vmax'],
])('%s becomes %s', (formula, plain) => {
  const [, before = '', sign, text = '', after = ''] =
    /^(.*)([\^_])\{(.*)\}(.*)$/.exec(formula) ?? []
  const write = sign === '^' ? superscriptText : subscriptText
  expect(before + write(text, { before, after }) + after).toBe(plain)
})
