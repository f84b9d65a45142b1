/** The text without the marks of words that were struck out. */
export function recipeWithoutStrike(text: string): string {
  return text
    .replace(/<\/?(?:del|s|strike)>/gi, '')
    .replace(/~{2,}/g, '')
    .replace(/\s{2,}/g, ' ')
    .trim()
}

/** Lower-case words and numbers, parted by single spaces. */
export function plainWords(text: string): string {
  return text
    .toLocaleLowerCase()
    .replace(/[^\p{L}\p{N}/.]+/gu, ' ')
    .trim()
}

/** "Salt, to taste" has "salt" in it, "salted butter" hasn't. */
export function recipeWordsContain(text: string, words: string): boolean {
  const plain = plainWords(words)
  return plain !== '' && ` ${plainWords(text)} `.includes(` ${plain} `)
}

/** A lower-case word without the ending of its plural. */
export function withoutPluralEnding(word: string): string {
  const stem = word.replace(/(?<=ch|sh|x|ss|z|o)es$/, '')
  return stem === word ? word.replace(/(?<!s)s$/, '') : stem
}
