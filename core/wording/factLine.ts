import { SEPARATOR } from './typography'

/** Facts in one line, parted by dots. Null when none is known. */
export function factLine(
  facts: readonly (string | number | false | null | undefined)[],
): string | null {
  const words = facts.map((fact) => String(fact || '').trim())
  return words.filter((word) => word !== '').join(SEPARATOR) || null
}
