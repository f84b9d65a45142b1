import { compareTexts } from '../values/compareTexts'
import { isRecord } from '../values/recordOf'

/** Whether two stored values say the same, whatever the order of their keys. */
export function recipeValuesEqual(a: unknown, b: unknown): boolean {
  return canonicalJson(a) === canonicalJson(b)
}

function canonicalJson(value: unknown): string | undefined {
  return JSON.stringify(value, (_key, inner: unknown) =>
    isRecord(inner)
      ? Object.fromEntries(Object.entries(inner).sort(([a], [b]) => compareTexts(a, b)))
      : inner,
  )
}
