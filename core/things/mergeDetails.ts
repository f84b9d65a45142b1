import { thingFieldsMatch } from '../wire/payloads/thingExpectation'
import { parseAttributeMeta } from './attributeMeta'
import { readTime } from './readTime'

/** A thing's details, with the source of each value. */
export type ThingDetails = {
  attributes: Record<string, unknown>
  attributeMeta: Record<string, unknown>
}

type Versions = {
  /** The version the person edited. */
  seen: ThingDetails
  /** The current version. */
  stored: ThingDetails
  /** The version after the person's edit. */
  wanted: ThingDetails
}

/**
 * Merges an edit with changes made in the meantime. Null if the person changed the same detail on another device;
 * that earlier change wins. Values read from web pages are overwritten. For the reading progress in a book, the later
 * one wins.
 */
export function mergeDetails({ seen, stored, wanted }: Versions): ThingDetails | null {
  const marks = parseAttributeMeta(stored.attributeMeta)
  const isTaken = (name: string): boolean => {
    const before = stored.attributes[name]
    const isAsKnown = [seen, wanted].some(({ attributes }) => isSame(before, attributes[name]))
    const mark = marks[name]
    return !isAsKnown && (mark === undefined || mark.source === 'user')
  }
  // Reading progress isn't a decision, so a conflict is resolved without asking.
  const keepsProgress = progressTime(stored) > progressTime(wanted)
  const names = touched(seen.attributes, wanted.attributes)
  if (names.some((name) => name !== 'progress' && isTaken(name))) return null
  const settles = (name: string) => !(name === 'progress' && keepsProgress)
  const marked = touched(seen.attributeMeta, wanted.attributeMeta)
  return {
    attributes: withThese(stored.attributes, wanted.attributes, names.filter(settles)),
    attributeMeta: withThese(stored.attributeMeta, wanted.attributeMeta, marked.filter(settles)),
  }
}

function progressTime({ attributeMeta }: ThingDetails): number {
  return readTime(parseAttributeMeta(attributeMeta).progress?.fetchedAt ?? '') ?? 0
}

type Details = Record<string, unknown>

function touched(before: Details, after: Details): string[] {
  const names = new Set([...Object.keys(before), ...Object.keys(after)])
  return [...names].filter((name) => !isSame(before[name], after[name]))
}

function isSame(a: unknown, b: unknown): boolean {
  return thingFieldsMatch({ attributes: { value: a } }, { attributes: { value: b } })
}

function withThese(stored: Details, wanted: Details, names: readonly string[]): Details {
  const details = { ...stored }
  for (const name of names) {
    if (wanted[name] === undefined) delete details[name]
    else details[name] = wanted[name]
  }
  return details
}
