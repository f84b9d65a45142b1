import { SEPARATOR } from './typography'

/** Joins facts with dots. Null if there are none. */
export function factLine(
  facts: readonly (string | number | false | null | undefined)[],
): string | null {
  const words = facts.map((fact) => String(fact || '').trim())
  return words.filter((word) => word !== '').join(SEPARATOR) || null
}
