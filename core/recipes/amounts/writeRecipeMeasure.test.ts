import { expect, test } from 'vitest'
import { writeRecipeMeasure } from './writeRecipeMeasure'

const kitchen = { kitchen: true }

test.each([
  [[1.5, null, 'cup'], kitchen, '1½ cups'],
  [[1.02, null, 'cups'], kitchen, '1 cup'],
  [[1.3, null, 'lb'], kitchen, '1 lb 5 oz'],
  [[1, 1.5, 'lb'], kitchen, '1–1½ lb'],
  [[0.3, 0.5, 'pounds'], kitchen, '5 oz–½ lb'],
  [[1.25, null, 'lb'], { kitchen: true, unitWord: false }, '1¼'],
  [[2, 3, 'cloves'], kitchen, '2–3 cloves'],
  [[0.11, 0.13, 'tsp'], kitchen, '⅛ tsp'],
  [[1.5, null, 'Tbsp'], kitchen, '1½ Tbsp'],
  [[180, null, '°C'], {}, '180°C'],
  [[1.5, null, 'cup'], {}, '1.5 cups'],
  [[1.5, null, 'cup'], { exactFractions: true }, '1½ cups'],
  [[236.5882365, null, 'ml'], { digits: 3 }, '237 ml'],
  [[0.5, null, 'cloves'], {}, '0.5 clove'],
  [[2, null, null], kitchen, '2'],
] as const)('writes an amount as $2', ([value, upperValue, unit], options, text) => {
  expect(writeRecipeMeasure({ value, upperValue, unit }, 'en-US', options)).toBe(text)
})
