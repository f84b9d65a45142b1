// Nothing uses this yet.

import { compareTexts } from '@fendles/core/values/compareTexts'
import { canonicalizeHeldParts, type HeldPart, type HeldPartsOptions } from './heldParts'
import type { HeldText, PartPath } from './heldText'

type HeldStructured =
  string | number | boolean | null | HeldStructured[] | { [name: string]: HeldStructured }

/** Serializes a value as JSON. The order of its fields makes no difference. */
export function stableHeldSerialize(value: HeldStructured): string {
  if (Array.isArray(value)) return `[${value.map(stableHeldSerialize).join()}]`
  if (typeof value === 'object' && value !== null) {
    const fields = sortedFields(value).map(
      ([name, field]) => `${JSON.stringify(name)}:${stableHeldSerialize(field)}`,
    )
    return `{${fields.join()}}`
  }
  if (typeof value === 'number' && !Number.isFinite(value)) {
    throw new Error('Held structured numbers must be finite')
  }
  return JSON.stringify(value)
}

/** Creates a `HeldText` with one part for each string, number or other simple value. */
export function canonicalizeHeldStructured(
  value: HeldStructured,
  options: HeldPartsOptions,
): HeldText {
  return canonicalizeHeldParts(partsOf(value, []), options)
}

function partsOf(value: HeldStructured, path: PartPath): HeldPart[] {
  if (Array.isArray(value)) return value.flatMap((item, index) => partsOf(item, [...path, index]))
  if (typeof value === 'object' && value !== null) {
    return sortedFields(value).flatMap(([name, field]) => partsOf(field, [...path, name]))
  }
  const text = typeof value === 'string' ? value : stableHeldSerialize(value)
  return [{ text, representation: 'plain', path }]
}

function sortedFields(record: { [name: string]: HeldStructured }): [string, HeldStructured][] {
  return Object.entries(record).sort(([a], [b]) => compareTexts(a, b))
}
