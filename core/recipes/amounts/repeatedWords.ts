import { plainWords } from './plainWords'
import { measureKind } from './recipeUnits'
import { GLYPHS } from './writtenNumbers'

/** Continues a number, or turns it into a size: "2½-pound chickens" doesn't contain the amount 2. */
const GOES_ON = new RegExp(`^(?:[\\d${GLYPHS}]|[.,/x×]\\d|%|[-–]\\s?[\\p{L}\\d])`, 'u')

/** Whether the name already contains the amount: "2 large eggs" contains "2 eggs". */
export function nameSaysAmount(name: string, amount: string): boolean {
  const written = name.trim().toLocaleLowerCase()
  const compact = withoutSpaces(amount.toLocaleLowerCase())
  const compactName = withoutSpaces(written)
  // The amount "4" isn't repeated by "4-oz fillets", "4 oz fillets" or "4–6 oz fillets".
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

/** Removes the food at the end of an amount if the name repeats it: "2 large onions" becomes "2 large". */
export function withoutRepeatedFood(amount: string, name: string): string {
  // The "lb" in "shrimp (20 per lb)" isn't a food.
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
    const isRepeated = plain
      .slice(start)
      .every((word, index) => word !== '' && word === nameWords[index])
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

/** The text after this many characters, not counting spaces. */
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
