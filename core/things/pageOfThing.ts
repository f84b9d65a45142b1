import { recordOf } from '../values/recordOf'
import { type ThingKind, thingKinds } from './thingKinds'

/** The stored address of a thing's own web page, for example in a shop. It may not be safe to open. */
export function pageOfThing(kind: ThingKind, attributes: unknown): string | null {
  const { page } = thingKinds[kind]
  const address = page && recordOf(attributes)[page]
  return typeof address === 'string' ? address : null
}
