import { parseRecipeAmount } from '../amounts/parseRecipeAmount'
import { holdsNumeral, WRITTEN_NUMBER } from '../amounts/writtenNumbers'

/** Words that say more than the stored quantity: "2 cups flour, plus more", "1 cup milk or 2 cups water". */
const MORE_THAN_AN_AMOUNT = new RegExp(
  String.raw`\b(?:${[
    'zero|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|dozen',
    'half|halves|quarters?|thirds?',
    'plus|extra|more|additional|about|approximately|around|between|divided|optional|or',
    String.raw`to\s+taste|as\s+needed`,
  ].join('|')})\b`,
  'i',
)

const LEADING_NUMBER = new RegExp(`^(${WRITTEN_NUMBER})\\s*`)

/**
 * Older recipes store a quantity next to the line's text. Returns the quantity, or the whole text if that may say more,
 * as in "2 cups flour, plus more for dusting".
 */
export function olderAmountText(
  text: string,
  { value, unit }: { value: number | null; unit: string | null },
): string {
  if (value === null || MORE_THAN_AN_AMOUNT.test(text)) return text
  const unitText = unit?.trim() ?? ''
  const amount = `${value} ${unitText}`.trim()
  const line = text.trim()
  if (!holdsNumeral(line)) return amount
  return unitText && beginsWith(line, value, unitText) ? amount : text
}

function beginsWith(line: string, value: number, unit: string): boolean {
  const [matched = '', number = ''] = LEADING_NUMBER.exec(line) ?? []
  const after = line.slice(matched.length)
  const rest = after.slice(unit.length)
  const hasUnit = after.slice(0, unit.length).toLowerCase() === unit.toLowerCase()
  if (!hasUnit || !/^(?:$|[\s,;])/.test(rest) || holdsNumeral(rest)) return false
  const parsed = parseRecipeAmount(number, 'en-US')
  return parsed.status === 'valid' && parsed.value === value
}
