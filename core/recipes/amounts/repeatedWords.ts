import { plainWords } from './plainWords'
import { measureKind } from './recipeUnits'
import { GLYPHS } from './writtenNumbers'

/** "2½-pound chickens" don't say that there are two. */
const GOES_ON = new RegExp(`^(?:[\\d${GLYPHS}]|[.,/x×]\\d|%|[-–]\\s?[\\p{L}\\d])`, 'u')

/** Whether the name begins with the amount already: "2 large eggs" says "2 eggs". */
export function nameSaysAmount(name: string, amount: string): boolean {
  const written = name.trim().toLocaleLowerCase()
  const compact = withoutSpaces(amount.toLocaleLowerCase())
  const compactName = withoutSpaces(written)
  // "4" isn't said by "4-oz fillets", "4 oz fillets" and "4–6 oz fillets".
  const [next] = /^\s*(\p{L}+|["″”])/u.exec(afterLetters(written, compact.length)) ?? []
  const goesOn =
    GOES_ON.test(compactName.slice(compact.length)) ||
    (!/\p{L}/u.test(compact) && measureKind(next) !== undefined)
  if (compact === '' || !compactName.startsWith(compact) || goesOn)
    return saysCountOf(written, amount.trim().toLocaleLowerCase())

  const tail = afterLetters(written, compact.length)
  const cutsWord = /\p{L}$/u.test(compact) && /^\p{L}/u.test(tail)
  return !cutsWord || /^e?s(?!\p{L})/u.test(tail)
}

/** The amount without the food at its end that the name says again: "2 large" of "2 large onions". */
export function withoutRepeatedFood(amount: string, name: string): string {
  // The "lb" of "shrimp (20 per lb)" is no food.
  if (name === '' || measureKind(amount.trim().split(/\s+/).at(-1))) return amount
  if (amount.toLocaleLowerCase().endsWith(name.toLocaleLowerCase())) {
    const before = amount.slice(0, amount.length - name.length)
    if (before === '' || /\s$/.test(before)) return before.trimEnd()
  }

  const words = amount.trim().split(/\s+/)
  const plain = words.map(plainWords)
  const nameWords = name.trim().split(/\s+/).map(plainWords)
  for (let count = Math.min(words.length - 1, nameWords.length); count >= 1; count--) {
    const start = words.length - count
    const isRepeated = plain.slice(start).every((word, at) => word !== '' && word === nameWords[at])
    if (isRepeated) return words.slice(0, start).join(' ')
  }
  return amount
}

function saysCountOf(name: string, amount: string): boolean {
  const [, number, food] = /^(\d+(?:[.,]\d+)?)\s+(\p{L}+)$/u.exec(amount) ?? []
  const [clause = ''] = name.split(/[,;\n\r]/, 1)
  const [first, ...words] = clause.trim().split(/\s+/)
  return (
    food !== undefined &&
    first === number &&
    words.length >= 2 &&
    words.at(-1) === food &&
    !words.some((word) => /\d/.test(word))
  )
}

/** What follows so many letters and signs, not counting spaces. */
function afterLetters(text: string, length: number): string {
  let passed = 0
  let index = 0
  for (const character of text) {
    if (passed === length) break
    index += character.length
    if (!/\s/.test(character)) passed += character.length
  }
  return text.slice(index)
}

function withoutSpaces(text: string): string {
  return text.replace(/\s+/g, '')
}
