/** Scripts written without spaces between words, as the inside of a character class. */
export const UNSPACED_SCRIPTS =
  '\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}\\p{Script=Thai}\\p{Script=Lao}\\p{Script=Khmer}\\p{Script=Myanmar}\\u30fc\\uff70'

const UNSPACED = new RegExp(`[${UNSPACED_SCRIPTS}]`, 'u')

/** Whether the text, or part of it, is written so. */
export function isUnspaced(text: string): boolean {
  return UNSPACED.test(text)
}
