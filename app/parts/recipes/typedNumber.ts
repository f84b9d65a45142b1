import { parseRecipeAmount } from '@fendles/core/recipes/amounts/parseRecipeAmount'

/**
 * A number as somebody types it. "1,5" is one and a half on an English phone too: many people have theirs
 * in another language.
 */
export function typedNumber(
  text: string,
  locale: string,
  options: { maximum: number; allowZero?: boolean },
) {
  const read = parseRecipeAmount(text, locale, options)
  const [, whole, part] = /^(\d+)[.,](\d\d?)$/.exec(text.trim()) ?? []
  if (read.status === 'valid' || part === undefined) return read
  return parseRecipeAmount(`${whole}.${part}`, 'en', options)
}
