import { normalizeThingName } from '@fendles/core/ids/textFolding'
import { things } from '@fendles/core/schema/things'
import { applyEnrichment } from '@fendles/core/things/applyEnrichment'
import { parseAttributeMeta } from '@fendles/core/things/attributeMeta'
import { identityKeyOf } from '@fendles/core/things/identityKeys'
import { thingKindSchema } from '@fendles/core/things/thingKinds'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { recordOf } from '@fendles/core/values/recordOf'
import type { Thing } from '../operations/thingOf'
import type { AccountRows } from '../storage/accountRows'

export type Details = Record<string, unknown>

/** Details that depend on the shop, so all of them must come from the same page. */
const OFFER = ['price', 'merchant', 'availability', 'productUrl']

export function detailsOf({
  attributes,
  attribute_meta,
}: Pick<Thing, 'attributes' | 'attribute_meta'>) {
  return {
    attributes: recordOf(JSON.parse(attributes)),
    attributeMeta: parseAttributeMeta(JSON.parse(attribute_meta)),
  }
}

/**
 * The details that a page adds to an existing thing. The thing's own page may change earlier details; any other page
 * only fills gaps.
 */
export function newDetails(thing: Thing, found: Details): Details {
  const { attributes } = detailsOf(thing)
  const isOwnPage = ['productUrl', 'sourceUrl', 'audioUrl', 'url', 'link'].some(
    (name) => attributes[name] !== undefined && attributes[name] === found[name],
  )
  if (isOwnPage) return found
  const hasShop = attributes.productUrl !== undefined
  const isGap = (name: string) => (OFFER.includes(name) ? !hasShop : attributes[name] === undefined)
  return Object.fromEntries(Object.entries(found).filter(([name]) => isGap(name)))
}

/**
 * Writes details into a thing, but never changes what the person has entered. Null removes a detail. Returns the
 * names of the changed details, and of those that would have changed but belong to the person.
 */
export function writeDetails(
  { rows, now }: { rows: AccountRows; now: string },
  thing: Thing,
  found: Details,
  source = 'source_page',
): { changed: string[]; kept: string[] } {
  const before = detailsOf(thing)
  const merged = applyEnrichment({ ...before, values: found, source, at: new Date(now) })
  const { attributes, attributeMeta, written, skipped } = merged
  const isDifferent = (name: string) =>
    !isSameValue(before.attributes[name] ?? null, found[name] ?? null)
  for (const name of written.filter((one) => found[one] === null)) {
    delete attributes[name]
    delete attributeMeta[name]
  }
  if (written.length > 0) {
    const isKeyedByName = thing.normalized_name === normalizeThingName(thing.name)
    const kind = thingKindSchema.parse(thing.kind)
    rows.update(things, thing.id, {
      attributes,
      attribute_meta: attributeMeta,
      // The new details may contain a web address, which identifies the thing better than its name.
      normalized_name: isKeyedByName ? identityKeyOf(kind, thing.name, attributes) : undefined,
      updated_at: now,
    })
  }
  return { changed: written.filter(isDifferent), kept: skipped.filter(isDifferent) }
}
