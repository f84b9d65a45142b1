import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import type { FoundIngredient } from './foundRecipe'

const MAX_AMOUNT_LENGTH = 25
/** Below the list of a baker, which has a column for kilos and one for percent. */
const TOTAL = /^total(?: weight)?:?[\s\d.,]*(?:k?g|%)?$/i

/** Above each column. */
const COLUMNS =
  /^(?:(?:ingredients?|items?|name|amount|quantity|qty|measure(?:ment)?s?|units?|weight|features|us|metric|imperial|grams|percent(?:age)?|baker[’']?s)\b\W*){2,}$/i

/** Before it, in "Flour 500 g 100%" */
const PERCENT = /(?<=\d\s?k?g)(?= \d[\d.,]*\s?%$)/i

/** "KG" and "%", as bakers head their columns. */
const UNIT_COLUMN = /^(?:k?g|grams?|ml|l(?:it(?:re|er)s)?|oz|lbs?|%)$/i

/** Salt, and "butter for the tin" */
const NEEDS_NONE = /(?<!\p{L})(?:salt|salz|sel|sale?|for|für|pour|para|per)(?!\p{L})/iu
/** Behind a food, in place of an amount. */
const IN_WORDS =
  /^(?:to taste|as needed|nach (?:geschmack|belieben)|(?:à|selon le) goût|al gusto|q\.?\s?b\.?)$/i

/** On pages "200 g" and "flour" can each have a part of their own, in this order or the other. */
export function withTheirAmounts(all: readonly FoundIngredient[]): FoundIngredient[] {
  const lines = withoutHeads(
    all.flatMap(({ text, group }) =>
      TOTAL.test(text) || COLUMNS.test(text) ? [] : { text: text.replace(PERCENT, ','), group },
    ),
  )
  const isBare = lines.map(({ text }) => isBareAmount(text))
  const isBehind = areBehind(lines, isBare)
  const joined: FoundIngredient[] = []
  for (const [at, line] of lines.entries()) {
    const last = joined.at(-1)
    // "4 cloves" are a spice too, with "1 cinnamon stick" behind them.
    const isNew = /^[\d\p{No}]/u.test(line.text) && /\p{L}/u.test(last?.text ?? '')
    const goesOn = isBare[at - 1] && (!isNew || /^\d+\s?%/.test(line.text))
    if (last && isBehind && IN_WORDS.test(line.text)) last.text += `, ${line.text}`
    else if (!last || !(isBehind ? isBare[at] : goesOn)) joined.push({ ...line })
    else if (!isBehind) last.text += ` ${line.text}`
    // Of two columns nobody knows which is the amount.
    else if (!isBare[at - 1] && !isBare[at + 1]) last.text = `${line.text} ${last.text}`
  }
  return joined
}

/** Whether the amounts follow their foods: "Rice", "200 g", "Milk", "1 l", "Salt". */
function areBehind(lines: readonly FoundIngredient[], isBare: readonly boolean[]): boolean {
  const above = isBare.indexOf(true)
  const below = isBare.length - 1 - isBare.lastIndexOf(true)
  if (above < 1 || isBare.filter(Boolean).length < 2) return false
  if (below === 0) return true
  const isTaken = lines.some(({ text }, at) => !isBare[at] && isBare[at + 1] && readAmount(text))
  // What has no amount mostly comes last, but salt may come first.
  return !isTaken && below >= above && !NEEDS_NONE.test(lines[0]?.text ?? '')
}

/** "KG", "%", "Flour", "5.000", "50.00" says "5.000 KG" of flour. */
function withoutHeads(lines: readonly FoundIngredient[]): readonly FoundIngredient[] {
  const heads = lines.slice(
    0,
    lines.findIndex(({ text }) => !UNIT_COLUMN.test(text)),
  )
  const column = heads.findIndex(({ text }) => text !== '%')
  if (column === -1) return lines
  const isNumber = (at: number) => /^[\d.,]+$/.test(lines[at]?.text ?? '')
  return lines.slice(heads.length).flatMap((line, index) => {
    const at = index + heads.length
    if (isNumber(at)) return []
    const amount = isNumber(at + 1 + column)
      ? `${lines[at + 1 + column]?.text} ${heads[column]?.text} `
      : ''
    return { ...line, text: amount + line.text }
  })
}

function isBareAmount(text: string): boolean {
  // "20 g, fresh", "4 each"
  const bare = text.replace(/\([^()]*\)|\beach\b|,\s.*$/g, '').trim()
  // "1/2 φλ." is short for a unit that nobody here knows.
  const isShort = /^[\d\p{No}][\d.,/]*\s\p{L}{1,5}\.$/u.test(bare)
  return (
    isShort || (bare.length <= MAX_AMOUNT_LENGTH && readAmount(`${bare} food`)?.rest === 'food')
  )
}
