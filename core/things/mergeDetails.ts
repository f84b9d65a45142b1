import { isSameValue } from '../values/isSameValue'
import { parseAttributeMeta } from './attributeMeta'
import { parseStoredTime } from './parseStoredTime'

type ThingDetails = {
  attributes: Record<string, unknown>
  attributeMeta: Record<string, unknown>
}

type Versions = {
  /** The version before the person's edit. */
  seen: ThingDetails
  stored: ThingDetails
  wanted: ThingDetails
}

/**
 * Merges an edit with changes made in the meantime. Returns null if the person has changed the same
 * detail on another device: that change wins, and the edit is refused. The edit overwrites values
 * read from web pages. For the reading progress in a book, the later change wins.
 */
export function mergeDetails({ seen, stored, wanted }: Versions): ThingDetails | null {
  const marks = parseAttributeMeta(stored.attributeMeta)
  const isConflict = (name: string): boolean => {
    const current = stored.attributes[name]
    const isExpected = [seen, wanted].some(({ attributes }) => isSame(current, attributes[name]))
    const mark = marks[name]
    return !isExpected && (mark === undefined || mark.source === 'user')
  }
  // If the person saw the stored progress, theirs is newer, even if the other device's clock was ahead.
  const hasSeenProgress = isSame(stored.attributes.progress, seen.attributes.progress)
  const keepsProgress = !hasSeenProgress && progressTime(stored) > progressTime(wanted)
  const names = changedNames(seen.attributes, wanted.attributes)
  if (names.some((name) => name !== 'progress' && isConflict(name))) return null
  const isWritten = (name: string) => !(name === 'progress' && keepsProgress)
  const changedMarks = changedNames(seen.attributeMeta, wanted.attributeMeta)
  return {
    attributes: copyDetails(stored.attributes, wanted.attributes, names.filter(isWritten)),
    attributeMeta: copyDetails(
      stored.attributeMeta,
      wanted.attributeMeta,
      changedMarks.filter(isWritten),
    ),
  }
}

function progressTime({ attributeMeta }: ThingDetails): number {
  return parseStoredTime(parseAttributeMeta(attributeMeta).progress?.fetchedAt ?? '') ?? 0
}

type Details = Record<string, unknown>

function changedNames(before: Details, after: Details): string[] {
  const names = new Set([...Object.keys(before), ...Object.keys(after)])
  return [...names].filter((name) => !isSame(before[name], after[name]))
}

function isSame(a: unknown, b: unknown): boolean {
  return isSameValue(a ?? null, b ?? null)
}

function copyDetails(stored: Details, wanted: Details, names: readonly string[]): Details {
  const details = { ...stored }
  for (const name of names) {
    if (wanted[name] === undefined) delete details[name]
    else details[name] = wanted[name]
  }
  return details
}
