/** Removes the Markdown and HTML markers of struck-out words, but not the words. */
export function recipeWithoutStrike(text: string): string {
  return text
    .replace(/<\/?(?:del|s|strike)>/gi, '')
    .replace(/~{2,}/g, '')
    .replace(/\s{2,}/g, ' ')
    .trim()
}

export function plainWords(text: string): string {
  return text
    .toLocaleLowerCase()
    .replace(/[^\p{L}\p{N}/.]+/gu, ' ')
    .trim()
}

/** "Salt, to taste" contains "salt", "salted butter" doesn't. */
export function recipeWordsContain(text: string, words: string): boolean {
  const plain = plainWords(words)
  return plain !== '' && ` ${plainWords(text)} `.includes(` ${plain} `)
}

/** Expects a lower-case word. */
export function withoutPluralEnding(word: string): string {
  const stem = word.replace(/(?<=ch|sh|x|ss|z|o)es$/, '')
  return stem === word ? word.replace(/(?<!s)s$/, '') : stem
}
