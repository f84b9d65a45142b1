/** Scripts written without spaces between words, for use inside a character class. */
export const UNSPACED_SCRIPTS =
  '\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}\\p{Script=Thai}\\p{Script=Lao}\\p{Script=Khmer}\\p{Script=Myanmar}\\u30fc\\uff70'

const UNSPACED = new RegExp(`[${UNSPACED_SCRIPTS}]`, 'u')

export function hasUnspacedScript(text: string): boolean {
  return UNSPACED.test(text)
}
