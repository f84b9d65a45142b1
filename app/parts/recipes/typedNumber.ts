import { parseRecipeAmount } from '@fendles/core/recipes/amounts/parseRecipeAmount'

/** "1,5" means one and a half even if the phone is set to English, because many people are used to another language. */
export function typedNumber(
  text: string,
  locale: string,
  options: { maximum: number; allowZero?: boolean },
) {
  const read = parseRecipeAmount(text, locale, options)
  const [, whole, decimals] = /^(\d+)[.,](\d\d?)$/.exec(text.trim()) ?? []
  if (read.status === 'valid' || decimals === undefined) return read
  return parseRecipeAmount(`${whole}.${decimals}`, 'en', options)
}
