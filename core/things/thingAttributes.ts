import type { z } from 'zod'
import { recordOf } from '../values/recordOf'
import { type ThingKind, thingKinds } from './thingKinds'

type Kinds = typeof thingKinds

export type ThingAttributes = { [Kind in ThingKind]: z.infer<Kinds[Kind]['attributes']> }

const KINDS: {
  [Kind in ThingKind]: { attributes: z.ZodType<ThingAttributes[Kind] & { kind: Kind }> }
} = thingKinds

/** Parses stored attributes for a kind. Invalid values and list entries are left out. */
export function parseThingAttributes<Kind extends ThingKind>(
  kind: Kind,
  stored: unknown,
): ThingAttributes[Kind] {
  const schema = KINDS[kind].attributes
  const attributes = { ...recordOf(stored), kind }
  const read = schema.safeParse(attributes)
  if (read.success) return read.data
  const paths = read.error.issues.map(({ path }) => path)
  const fitting = Object.entries(attributes).flatMap(([key, value]) => {
    const unfit = new Set(paths.filter(([name]) => name === key).map(([, index]) => index))
    if (unfit.size === 0) return [[key, value]]
    const isList = Array.isArray(value) && !unfit.has(undefined)
    return isList ? [[key, value.filter((_, index) => !unfit.has(index))]] : []
  })
  return schema.parse(Object.fromEntries(fitting))
}
