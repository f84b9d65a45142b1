import { compareTexts } from './compareTexts'
import { isRecord } from './recordOf'

/** Ignores the order of object keys. */
export function isSameValue(a: unknown, b: unknown): boolean {
  return a === b || canonicalJson(a) === canonicalJson(b)
}

export function canonicalJson(value: object): string
export function canonicalJson(value: unknown): string | undefined
export function canonicalJson(value: unknown): string | undefined {
  return JSON.stringify(value, (_key, inner: unknown) =>
    isRecord(inner)
      ? Object.fromEntries(Object.entries(inner).sort(([a], [b]) => compareTexts(a, b)))
      : inner,
  )
}
