import { idSchema, newId } from '../ids/recordId'
import { collapseWhitespace, foldName, normalizeThingName } from '../ids/textFolding'
import { addressKey } from '../links/webAddress'
import { recordOf } from '../values/recordOf'
import type { ThingKind } from './thingKinds'

/**
 * Things of these kinds are identified by an address, which is stored in this attribute. A name isn't enough: two
 * different websites can both be called "Home".
 */
const ADDRESSES: Partial<Record<ThingKind, string>> = {
  article_paper: 'sourceUrl',
  website: 'url',
  podcast: 'audioUrl',
  event: 'link',
  other: 'url',
}

/** The key that identifies a thing: its address from `ADDRESSES`, or else its name. */
export function identityKeyOf(kind: ThingKind, name: string, details: unknown): string {
  const address = recordOf(details)[ADDRESSES[kind] ?? '']
  return (typeof address === 'string' && addressKey(address)) || normalizeThingName(name)
}

/** A key for a thing that must never be merged with another one of the same name. */
export function uniqueIdentityKey(): string {
  return newId()
}

/** Makes a key from the new name, but keeps `currentKey` if that is an address or a unique id. */
export function identityKeyAfterRename({
  currentKey,
  name,
}: {
  currentKey: string | null
  name: string
}): string {
  const isFixed = idSchema.safeParse(currentKey).success || addressKey(currentKey) === currentKey
  return currentKey !== null && isFixed ? currentKey : normalizeThingName(name)
}

/** "Buy milk!" and "buy MILK" are the same task. */
export function isSameTaskName(a: string, b: string): boolean {
  return comparedName(a) === comparedName(b)
}

function comparedName(name: string): string {
  // Keeps accents: in Japanese "さる" is a monkey and "ざる" a sieve.
  const composed = name.normalize('NFKC')
  // A name without letters, such as "🎂", would otherwise become empty.
  return foldName(composed) || collapseWhitespace(composed)
}
