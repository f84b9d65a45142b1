const NUL = '\u0000'

/** Databases truncate or reject text with a NUL character, so stored values mustn't contain one anywhere. */
export function hasNoNulCharacter(value: unknown): boolean {
  if (typeof value === 'string') return !value.includes(NUL)
  if (typeof value !== 'object' || value === null) return true
  if (Array.isArray(value)) return value.every(hasNoNulCharacter)
  return Object.entries(value).every(
    ([key, inner]) => !key.includes(NUL) && hasNoNulCharacter(inner),
  )
}
