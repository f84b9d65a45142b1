import { idSchema, newId } from '../ids/recordId'
import { collapseWhitespace, foldName, normalizeThingName } from '../ids/textFolding'
import type { ThingKind } from './thingKinds'

/** The identity key of a thing that is never taken for another of the same name. */
export function uniqueIdentityKey(): string {
  return newId()
}

/** Things with a key of their own keep it; the others are known by their name. */
export function identityKeyAfterRename({
  currentKey,
  name,
}: {
  currentKey: string | null
  name: string
}): string {
  const isUnique = idSchema.safeParse(currentKey).success
  return currentKey !== null && isUnique ? currentKey : normalizeThingName(name)
}

/** Equal for names that mean the same thing of that kind. */
function thingReuseKey(kind: ThingKind, name: string): string {
  // Accents stay: in Japanese "かき" and "かぎ" are a persimmon and a key.
  const composed = name.normalize('NFKC')
  // A name of signs only, as "🎂", would fold to nothing.
  return `${kind}:${foldName(composed) || collapseWhitespace(composed)}`
}

export function isSameTaskName(a: string, b: string): boolean {
  return thingReuseKey('task', a) === thingReuseKey('task', b)
}
