import { SEPARATOR } from './typography'

/** Null if there are no facts. */
export function factLine(
  facts: readonly (string | number | false | null | undefined)[],
): string | null {
  const words = facts.map((fact) => String(fact || '').trim())
  return words.filter((word) => word !== '').join(SEPARATOR) || null
}
