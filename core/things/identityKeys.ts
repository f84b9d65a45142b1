import { idSchema, newId } from '../ids/recordId'
import { collapseWhitespace, foldName, normalizeThingName } from '../ids/textFolding'
import { addressKey } from '../links/webAddress'
import { recordOf } from '../values/recordOf'
import type { ThingKind } from './thingKinds'

/** Two pages called "Home" are two websites: where these kinds keep the address that they are known by. */
const ADDRESSES: Partial<Record<ThingKind, string>> = {
  article_paper: 'sourceUrl',
  website: 'url',
  podcast: 'audioUrl',
  event: 'link',
  other: 'url',
}

/** The identity key of a thing that comes from a page: its address, or the name of a book, film or product. */
export function identityKeyOf(kind: ThingKind, name: string, details: unknown): string {
  const address = recordOf(details)[ADDRESSES[kind] ?? '']
  return (typeof address === 'string' && addressKey(address)) || normalizeThingName(name)
}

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
  const isOwn = idSchema.safeParse(currentKey).success || addressKey(currentKey) === currentKey
  return currentKey !== null && isOwn ? currentKey : normalizeThingName(name)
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
