const NUL = '\u0000'

/** Databases cut or refuse a text at a NUL, so none may hide anywhere inside a stored value. */
export function hasNoNulCharacter(value: unknown): boolean {
  if (typeof value === 'string') return !value.includes(NUL)
  if (typeof value !== 'object' || value === null) return true
  if (Array.isArray(value)) return value.every(hasNoNulCharacter)
  return Object.entries(value).every(
    ([key, inner]) => !key.includes(NUL) && hasNoNulCharacter(inner),
  )
}
