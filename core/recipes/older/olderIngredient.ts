import { readIngredient } from '../amounts/readIngredient'
import type { Amount, IngredientLine, VolumeConvention } from '../records/recordContents'

/**
 * An ingredient of a recipe without a version, with an amount, a name and a preparation of its own. In the
 * oldest recipes all of it stands in its words, as in "2 cups flour, sifted".
 */
export function readOlderIngredient(
  line: IngredientLine,
  cups: VolumeConvention | null,
): IngredientLine {
  const volumeConvention = line.amount.volumeConvention ?? cups ?? 'metric'
  const { text } = line
  const said = readIngredient({ text, group: null }, volumeConvention)
  const { value } = line.amount
  if (value === null || said.amount.value === value) return { ...line, ...said }
  // Its amount was typed into a field of its own, whatever its unit: "1 glass".
  const named = said.amount.text === '' ? { ...line, ...said } : line
  return { ...named, amount: { ...amountAlone(line), volumeConvention } }
}

/** An amount without the words of its line, which are those of the amount too in some older recipes. */
export function amountAlone({ text, amount }: Pick<IngredientLine, 'text' | 'amount'>): Amount {
  const { value, unit } = amount
  if (amount.text.trim() !== text.trim()) return amount
  return { ...amount, text: [value, unit].filter(Boolean).join(' ') }
}
