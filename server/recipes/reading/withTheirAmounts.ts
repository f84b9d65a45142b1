import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import type { FoundIngredient } from './foundRecipe'

const LONGEST_AMOUNT = 25
/** Below the list of a baker, which has a column for kilos and one for percent. */
const TOTAL = /^total(?: weight)?:?[\s\d.,]*(?:k?g|%)?$/i

/** Above each column. */
const COLUMNS =
  /^(?:(?:ingredients?|items?|name|amount|quantity|qty|measure(?:ment)?|units?|weight|features|grams|percent(?:age)?|%)\b\W*){2,}$/i

/** On pages "200 g" and "flour" can each have a part of their own, in this order or the other. */
export function withTheirAmounts(all: readonly FoundIngredient[]): FoundIngredient[] {
  const lines = all.filter(({ text }) => !TOTAL.test(text) && !COLUMNS.test(text))
  const isBare = lines.map(({ text }) => isBareAmount(text))
  const isBehind = !isBare[0] && isBare.at(-1) && isBare.filter(Boolean).length > 1
  const joined: FoundIngredient[] = []
  for (const [at, line] of lines.entries()) {
    const last = joined.at(-1)
    // "4 cloves" are a spice too, with "1 cinnamon stick" behind them.
    const isNew = /^[\d\p{No}]/u.test(line.text) && /\p{L}/u.test(last?.text ?? '')
    const goesOn = isBare[at - 1] && (!isNew || /^\d+\s?%/.test(line.text))
    if (!last || !(isBehind ? isBare[at] : goesOn)) joined.push({ ...line })
    else if (!isBehind) last.text += ` ${line.text}`
    // Of two columns nobody knows which is the amount.
    else if (!isBare[at - 1] && !isBare[at + 1]) last.text = `${line.text} ${last.text}`
  }
  return joined
}

function isBareAmount(text: string): boolean {
  const bare = text.replace(/\([^()]*\)/g, '').trim()
  return bare.length <= LONGEST_AMOUNT && readAmount(`${bare} food`)?.rest === 'food'
}
