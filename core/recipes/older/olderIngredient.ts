import { readIngredient } from '../amounts/readIngredient'
import type { Amount, IngredientLine, VolumeConvention } from '../records/recordContents'

/**
 * Splits the text of an older recipe's ingredient into amount, name and preparation: "2 cups flour, sifted". An amount
 * in its own field takes precedence over the text.
 */
export function readOlderIngredient(
  line: IngredientLine,
  defaultConvention: VolumeConvention | null,
): IngredientLine {
  const volumeConvention = line.amount.volumeConvention ?? defaultConvention ?? 'metric'
  const { text } = line
  const parsed = readIngredient({ text, group: null }, volumeConvention)
  const { value } = line.amount
  if (value === null || parsed.amount.value === value) return { ...line, ...parsed }
  // A different number in the text may belong to the name, as in "7 grain bread", so the text isn't split.
  const named = parsed.amount.text === '' ? { ...line, ...parsed } : line
  return { ...named, amount: { ...amountAlone(line), volumeConvention } }
}

/** In some older recipes, the amount's text is the whole line. Replaces such a text with the value and unit. */
export function amountAlone({ text, amount }: Pick<IngredientLine, 'text' | 'amount'>): Amount {
  const { value, unit } = amount
  if (amount.text.trim() !== text.trim()) return amount
  return { ...amount, text: [value, unit].filter(Boolean).join(' ') }
}
