import { NAME_MAX_LENGTH } from '../limits/limits'
import { cutText } from '../values/cutText'
import { foldFendleName } from './fendleNames'
import { isInboxFendle } from './inboxFendle'

type Move = {
  name: string
  /** The name of the fendle it moves out of. */
  from: string
  parentId: string | null
  siblingNames: readonly string[]
}

/**
 * The name for a fendle after it has moved. If a new sibling has the same name, the former parent's name is added:
 * "Ideas (Trips)". It is also added if a fendle named "Inbox" reaches the top level, where the app would take it for the
 * real Inbox.
 */
export function nameAfterMove({ name, from, parentId, siblingNames }: Move): string {
  const names = new Set(siblingNames.map(foldFendleName))
  const isFree = (wanted: string) =>
    !names.has(foldFendleName(wanted)) && !isInboxFendle({ parentId, name: wanted })
  if (isFree(name)) return name
  for (let count = 1; ; count++) {
    const wanted = withEnding(name, from, count)
    if (isFree(wanted)) return wanted
  }
}

/** Removes the ending that `nameAfterMove` added, unless the person has renamed the fendle since. */
export function nameBeforeMove({ name, was, from }: { name: string; was: string; from: string }) {
  const count = Number(/ (\d+)\)$/.exec(name)?.[1])
  const isUnchanged = [1, count].some((number) => name === withEnding(was, from, number))
  return isUnchanged ? was : name
}

function withEnding(name: string, from: string, count: number): string {
  const ending = ` (${cutText(from.trim(), NAME_MAX_LENGTH / 4)}${count > 1 ? ` ${count}` : ''})`
  return cutText(name.trim(), NAME_MAX_LENGTH - ending.length) + ending
}
