import { thingFieldsMatch } from '../wire/payloads/thingExpectation'
import { parseAttributeMeta } from './attributeMeta'
import { readTime } from './readTime'

/** The details of a thing, with the marks that say where each came from. */
export type ThingDetails = {
  attributes: Record<string, unknown>
  attributeMeta: Record<string, unknown>
}

type Versions = {
  /** As they were when the person changed them. */
  seen: ThingDetails
  /** As they are by now. */
  stored: ThingDetails
  /** As the person left them. */
  wanted: ThingDetails
}

/**
 * Brings a change of some details together with what became of the others meanwhile. Null where the
 * person has changed the same one elsewhere, which came first and stays. What was read on a page gives
 * way to the person, and of two places in a book the later one counts.
 */
export function mergeDetails({ seen, stored, wanted }: Versions): ThingDetails | null {
  const marks = parseAttributeMeta(stored.attributeMeta)
  const isTaken = (name: string): boolean => {
    const before = stored.attributes[name]
    const isAsKnown = [seen, wanted].some(({ attributes }) => isSame(before, attributes[name]))
    const mark = marks[name]
    return !isAsKnown && (mark === undefined || mark.source === 'user')
  }
  // The page that somebody has reached is no decision: nobody has to be asked about it.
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
