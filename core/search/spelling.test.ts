import { expect, test } from 'vitest'
import { correctedWord } from './spelling'

const knownWords = Object.entries({
  from: 5,
  farm: 1,
  recipe: 3,
  recipes: 3,
  garden: 2,
  zebra: 1,
}).map(([word, count]) => ({ word, count }))

test.each([
  ['form', 'from'],
  ['farn', 'farm'],
  ['recipie', 'recipe'],
  ['gardne', 'garden'],
  ['gaarrden', 'garden'],
  ['zzebrra', 'zebra'],
])('corrects %s to %s', (typed, meant) => {
  expect(correctedWord(typed, knownWords)).toBe(meant)
})

test.each(['fam', 'grdne'])(
  'finds no correction for %s, which has too many mistakes for its length',
  (typed) => {
    expect(correctedWord(typed, knownWords)).toBeNull()
  },
)
