import { compareTexts } from '../../values/compareTexts'
import { isRecord } from '../../values/recordOf'

/** Whether two stored values are equal, ignoring the order of object keys. */
export function recipeValuesEqual(a: unknown, b: unknown): boolean {
  return a === b || canonicalJson(a) === canonicalJson(b)
}

/** Serializes a value with sorted object keys. */
export function canonicalJson(value: object): string
export function canonicalJson(value: unknown): string | undefined
export function canonicalJson(value: unknown): string | undefined {
  return JSON.stringify(value, (_key, inner: unknown) =>
    isRecord(inner)
      ? Object.fromEntries(Object.entries(inner).sort(([a], [b]) => compareTexts(a, b)))
      : inner,
  )
}
